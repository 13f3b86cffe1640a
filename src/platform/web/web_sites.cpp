/*
 * Decides which addresses are redirected to the listener, and translates between them and their
 * aliases. `interceptRequest` takes a request back to its original address, tests that against the
 * home site and the rules, and redirects if the result differs from what was asked. `original_of`
 * and `without_aliases` lead back from an alias, and `admits` judges who may have an answer.
 * Aliases are made on first use and stay in `sites`, so a page can go on using them.
 */
#include "platform/web/web_sites.h"

#include "platform/web/web_http.h"

#include <QUuid>

namespace zalvor::web {

namespace {

bool is_socket(const QUrl& url) { return url.scheme() == "ws" || url.scheme() == "wss"; }
bool is_secure(const QUrl& url) { return url.scheme() == "https" || url.scheme() == "wss"; }
bool is_of_the_web(const QUrl& url) { return is_socket(url) || is_secure(url) || url.scheme() == "http"; }
QString scheme_for(bool socket, bool secure) { return QString(socket ? "ws" : "http") + (secure ? "s" : ""); }

// Its pages and its sockets belong together.
QUrl site_of(const QUrl& url) {
    // Scheme, host and port are kept, and ws becomes http, wss https: so a page and its sockets
    // share one alias. A port that the address doesn't name is -1, which `setPort` takes as none.
    QUrl site;
    site.setScheme(scheme_for(false, is_secure(url)));
    site.setHost(url.host());
    site.setPort(url.port());
    return site;
}

bool is_of_home(const QUrl& url) { return site_of(url) == site_of(home_url()); }

// Path, query and fragment stay. Whether it is a socket follows from the address, whether it is
// secure from the site: wss goes to an alias as ws, and comes back from it as wss if the site is
// https.
QUrl moved_to(QUrl url, const QUrl& site) {
    url.setScheme(scheme_for(is_socket(url), is_secure(site)));
    url.setHost(site.host());
    url.setPort(site.port());
    return url;
}

QRegularExpression expression_of(const QString& pattern) {
    QString expression;
    for (const QChar c : pattern)
        if (c == '*')
            expression += ".*";
        else if (c == '?')
            expression += '.';
        else
            expression += QRegularExpression::escape(c);
    // The whole address must match: *.css takes one that ends in .css, but not one with a query
    // after that.
    return QRegularExpression(QRegularExpression::anchoredPattern(expression));
}

} // namespace

QUrl home_url() { return QString::fromUtf8(browser_home.data(), browser_home.size()); }

void site_table::set_rules(const std::vector<url_rule>& given) {
    rules.clear();
    for (const url_rule& rule : given)
        rules.emplace_back(expression_of(QString::fromStdString(rule.pattern)), rule.intercepted);
}

bool site_table::is_intercepted_by_rule(const QUrl& url) const {
    const QString text = url.toEncoded(QUrl::RemoveFragment);
    // The first rule that matches decides, so an exception must stand before the wider rule it is
    // taken from.
    for (const auto& [pattern, intercepted] : rules)
        if (pattern.match(text).hasMatch()) return intercepted;
    return false;
}

bool site_table::is_intercepted(const QUrl& url) const {
    return is_of_the_web(url) && (is_of_home(url) || is_intercepted_by_rule(url));
}

void site_table::trust(const QUrl& named_by_program) { trusted_site = named_by_program; }

// No script can forge these headers. Only Sec-Fetch-Site tells that another site has redirected the request, and a
// socket's request has no such header.
bool site_table::admits(const QUrl& url, const QByteArray& headers) const {
    const QByteArray relation = header_value(headers, "Sec-Fetch-Site"), origin = header_value(headers, "Origin");
    // The home site alone is guarded, and not where a rule intercepts it. "none" is a request that
    // no page caused, such as an address the program loads.
    if (!is_of_home(url) || is_intercepted_by_rule(url) || relation == "same-origin" || relation == "none") return true;
    const QUrl asker = QUrl::fromEncoded(origin.isEmpty() ? header_value(headers, "Referer") : origin);
    // The asker is one of our aliases. A request from home that is nevertheless not "same-origin"
    // has been redirected by another site, and is refused. A socket's request has no relation to
    // go by and passes.
    if (const std::optional<QUrl> ours = original_of(asker)) return relation.isEmpty() || !is_of_home(*ours);
    // A page from the network must be of the site that the program named last.
    if (is_of_the_web(asker)) return is_of_the_web(trusted_site) && site_of(asker) == site_of(trusted_site);
    return !is_of_the_web(trusted_site) && shown.scheme() == trusted_site.scheme(); // a file doesn't say who it is
}

QString site_table::authority_of(const QString& alias_host) const { return alias_host + ':' + QString::number(port); }

QUrl site_table::alias_of(const QUrl& url) {
    const QUrl site = site_of(url);
    // The map is ordered by alias, so a site has to be searched for among the values.
    auto found = std::ranges::find(sites, site, &decltype(sites)::value_type::second);
    if (found == sites.end())
        found = sites.emplace(QUuid::createUuid().toString(QUuid::Id128) + ".localhost", site).first;
    return moved_to(url, "http://" + authority_of(found->first));
}

std::optional<QUrl> site_table::original_of(const QUrl& url) const {
    const auto found = sites.find(url.host());
    if (found == sites.end() || url.port() != port) return {};
    return moved_to(url, found->second);
}

QByteArray site_table::without_aliases(QByteArray headers) const {
    for (const auto& [host, site] : sites) {
        const QByteArray alias = authority_of(host).toLatin1();
        // The form with the scheme must go first: it turns http into https where the site has
        // that. The second replacement finds bare hosts, as in the Host header, and would
        // otherwise leave the wrong scheme in Origin and Referer.
        headers.replace("http://" + alias, site.toEncoded());
        headers.replace(alias, site.authority(QUrl::FullyEncoded).toLatin1());
    }
    return headers;
}

bool site_table::mentions_alias(const QString& text) const {
    return std::ranges::any_of(sites, [&](const auto& entry) { return text.contains(entry.first); });
}

QUrl site_table::source_of(const QUrl& meant) { return is_intercepted(meant) ? alias_of(meant) : meant; }

// A page that came from us may name by its path alone what is to come from the network.
void site_table::interceptRequest(QWebEngineUrlRequestInfo& request) {
    const QUrl asked = request.requestUrl(), source = source_of(original_of(asked).value_or(asked));
    // An alias that is still to be intercepted gives itself again and passes; redirecting it would
    // never end.
    if (source != asked) request.redirect(source);
}

} // namespace zalvor::web
