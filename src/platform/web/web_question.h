// The way up from a page: its messages, and the questions in them.
#pragma once

#include "platform/windows/controls/browser.h"

#include <QObject>
#include <QPointer>

namespace zalvor::web {

// Posts a page's messages. They have no address yet: `send` adds the window that shows the page.
struct mailer {
    std::function<void(queued_message)> send;
    template <class M> void operator()(M body) const { send(queued_message::of(window_id::none, std::move(body))); }
};

// `settle` runs once, with the answer or with null, unless the asker has gone by then.
template <class Answer>
std::shared_ptr<browser_question<Answer>> ask(QObject* asker, std::function<void(const Answer*)> settle) {
    struct question final : browser_question<Answer> {
        QPointer<QObject> asker;
        std::function<void(const Answer*)> settle;

        ~question() override { end(nullptr); }
        void answer(const Answer& given) override { end(&given); }
        void end(const Answer* given) {
            if (std::exchange(asker, nullptr)) settle(given);
        }
    };
    const auto made = std::make_shared<question>();
    made->asker = asker;
    made->settle = std::move(settle);
    return made;
}

} // namespace zalvor::web
