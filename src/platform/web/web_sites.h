// Which addresses a page gets from us, and the names under which it gets them.
//
// The engine lets nobody answer a request with a status and headers, read its body, or serve a WebSocket. So what is
// to be intercepted is redirected to a listener of our own. Each site has an alias there, RANDOM.localhost:PORT, so
// that paths stay as they are and sites stay apart.
#pragma once

#include "platform/windows/controls/browser.h"

#include <QRegularExpression>
#include <QUrl>
#include <QWebEngineUrlRequestInterceptor>
#include <map>

namespace zalvor::web {

class site_table final : public QWebEngineUrlRequestInterceptor {
  public:
    int port = 0; // of the listener
    QUrl shown;   // the uppermost page
    void set_rules(const std::vector<url_rule>& given);

    // A link or a frame may bring in a stranger's page. The site of home_url(), where pages lie that the program gives
    // as HTML, answers only pages that come from us, and those of the site that the program has named. But what a rule
    // intercepts is open to all.
    void trust(const QUrl& named_by_program);
    bool admits(const QUrl& url, const QByteArray& headers) const;

    std::optional<QUrl> original_of(const QUrl& url) const; // nothing: it is no alias
    QUrl source_of(const QUrl& meant);                      // its alias, if it is intercepted
    QByteArray without_aliases(QByteArray headers) const;
    bool mentions_alias(const QString& text) const;

    void interceptRequest(QWebEngineUrlRequestInfo& request) override;

  private:
    std::vector<std::pair<QRegularExpression, bool>> rules;
    std::map<QString, QUrl> sites; // by the host of the alias
    QUrl trusted_site;

    bool is_intercepted_by_rule(const QUrl& url) const;
    bool is_intercepted(const QUrl& url) const;
    QUrl alias_of(const QUrl& url);
    QString authority_of(const QString& alias_host) const;
};

QUrl home_url();

} // namespace zalvor::web
