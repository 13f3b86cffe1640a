// Arrays on their way to .NET and back. platform/clr/managed/Messages.cs tells the form that they travel in.
#pragma once

#include "memory/regs.h"
#include "platform/clr/clr.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zalvor {

struct net_function;

class net_message : public clr_message {
  public:
    net_message() = default;
    explicit net_message(const clr_message& taken) : clr_message(taken) {} // its memory is ours from now on
    ~net_message() { clr_free(this); }
    net_message(net_message&& from) noexcept
        : clr_message(from.give()), read_(from.read_), domain_(from.domain_), may_wait_(from.may_wait_),
          objects_(std::move(from.objects_)) {}

    clr_message give() { return std::exchange(static_cast<clr_message&>(*this), {}); }

    // Who gets it: the AppDomain of its first object, if nobody has said.
    net_message& in_domain(clr_domain number);
    std::optional<clr_domain> domain() const { return domain_; }

    bool may_wait() const { return may_wait_; }                   // a value is a Task or its like: the call may wait
    const std::vector<word>& objects() const { return objects_; } // whose numbers it holds

    net_message& nothing();
    net_message& object(word number);
    net_message& number(std::int32_t number);
    net_message& text(std::u16string_view text);
    net_message& texts(const std::vector<std::u16string>& texts);
    net_message& function(const net_function& named, bool is_letter = false); // a text, or a letter, that names one
    net_message& value(slot& value);                                          // DOMAIN ERROR for what .NET can't have
    net_message& arguments(slot& given); // of a method: each item is one, but a text is one itself
    net_message& begin_list(word count); // as many values follow

    // What .NET has answered, one value after the other.
    held next_value();  // one reference; empty: there is no result
    word next_object(); // 0: something else, which is left for next_value
    bool next_flag();   // this and the next ones touch no heap
    word next_number(); // a whole one
    std::u16string next_text();
    std::vector<std::u16string> next_texts(); // a list of them

  private:
    std::int64_t read_ = 0;
    std::optional<clr_domain> domain_;
    bool may_wait_ = false;
    std::vector<word> objects_;

    std::byte* append(word bytes);
    const std::byte* take(word bytes);
    void put(word value);
    word next_word();
};

word net_argument_count(const slot& given); // as `arguments` has it

} // namespace zalvor
