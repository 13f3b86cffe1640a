// What a row of the table of GUI classes is made of. Its lists are written as items and as other lists.
#pragma once

#include "gui/classes/gui_codes.h"

#include <concepts>
#include <initializer_list>
#include <string_view>

namespace zalvor {

// What a class allows of a property. Programs see these numbers.
namespace access_bit {
enum : std::uint8_t {
    settable = 1,  // by ⎕WS
    readable = 2,  // by ⎕WG
    style = 4,     // it chooses a style of the control: see gui/properties/style_words.h
    creatable = 8, // by ⎕WC
    hidden = 16,   // PropList leaves it out, and a dotted name doesn't find it
    givable = settable | creatable
};
}

struct property_set { // property_list makes them
    std::uint8_t access[prop::code_limit]{};
};

class class_set {
  public:
    constexpr class_set(std::same_as<gui_class> auto one) { bits = bit(one); }
    constexpr class_set(std::initializer_list<class_set> parts = {}) {
        for (const class_set& part : parts) bits |= part.bits;
    }
    constexpr bool has(gui_class one) const { return bits & bit(one); }

  private:
    static constexpr __uint128_t bit(gui_class one) { return __uint128_t(1) << unsigned(one); }
    __uint128_t bits = 0;
};

class event_row {
  public:
    struct part {
        constexpr part(gui_event::number one) : number(one) {}
        constexpr part(const event_row& several) : row(&several) {}
        gui_event::number number{};
        const event_row* row = nullptr;
    };

    constexpr event_row(std::initializer_list<part> parts = {}) {
        for (const part& p : parts) {
            if (p.row)
                for (const gui_event::number number : *p.row) numbers[count++] = number;
            else
                numbers[count++] = p.number;
        }
    }
    constexpr const gui_event::number* begin() const { return numbers; }
    constexpr const gui_event::number* end() const { return numbers + count; }
    constexpr bool has(std::int32_t wanted) const {
        for (const gui_event::number number : *this)
            if (number == wanted) return true;
        return false;
    }

  private:
    static constexpr unsigned longest = 64;
    gui_event::number numbers[longest]{};
    unsigned count = 0;
};

struct gui_class_row {
    gui_class code;
    std::u16string_view name;
    record_kind kind = own_kind(code);
    property_set properties{};
    class_set children{};
    event_row methods{}, events{};
};
extern const gui_class_row gui_class_rows[gui_class_count];

} // namespace zalvor
