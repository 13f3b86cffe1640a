// The interface that objects of other programs have, as the interpreter uses it: the plain C part of the public header.
// There a type is a number of enum zalvor_vartype; here it may also be one of these, which never leave the interpreter.
#pragma once

#define ZALVOR_WITHOUT_TEMPLATES
#include "zalvor_component.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace zalvor {

namespace vt {
enum : std::uint16_t {
    lpstr = 30,
    lpwstr = 31,
    user_defined = 29, // a constant of an enumeration
    color = 0x100,
    handle = 0x101,
    coord = 0x102,
    picture = 0x103,
    font = 0x104,
    unsupported = 0x105,
    structure = 0x107,
    coclass = 0x108,
    byte = 0x109, // a VT_UI1 that is a number rather than a character
    istr = 0x10A, // a VT_BSTR that is a vector of numbers

    base = 0x0FFF, // the bits of the type itself
    vector = 0x1000,
};
} // namespace vt

// A value that is given back at the end of the scope.
struct com_variant : zalvor_value {
    com_variant() : zalvor_value{} {}
    explicit com_variant(zalvor_value owned) : zalvor_value(owned) {}
    com_variant(com_variant&& other) noexcept : zalvor_value(other.give()) {}
    com_variant& operator=(com_variant&& other) noexcept {
        std::swap<zalvor_value>(*this, other);
        return *this;
    }
    ~com_variant() { zalvor_clear(this); }
    zalvor_value give() { return std::exchange<zalvor_value>(*this, zalvor_value{}); }
};

// An object that is held as long as this lives.
class com_object {
  public:
    com_object() = default;
    explicit com_object(zalvor_object* owned) : object_(owned) {}
    com_object(const com_object& other) : com_object(held(other.object_)) {}
    com_object(com_object&& other) noexcept : object_(other.give()) {}
    com_object& operator=(com_object other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~com_object() {
        if (object_) object_->methods->release(object_);
    }
    static com_object held(zalvor_object* object) { // which is somebody else's
        if (object) object->methods->hold(object);
        return com_object(object);
    }

    zalvor_object* get() const { return object_; }
    const zalvor_methods* operator->() const { return object_->methods; }
    explicit operator bool() const { return object_; }
    zalvor_object* give() { return std::exchange(object_, nullptr); }

  private:
    zalvor_object* object_ = nullptr;
};

char* com_new_text(std::string_view utf8);   // LIMIT ERROR without memory
std::string_view com_text(const char* text); // of a VT_BSTR
std::u16string com_wide_text(const char* text);

com_variant com_number_value(std::int32_t number);
com_variant com_text_value(std::string_view utf8);

} // namespace zalvor
