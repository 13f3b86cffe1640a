// Who types while the program computes doesn't see the question that opens next.
#pragma once

namespace zalvor {

bool os_press_waits(); // of a key or a button

// For as long as this lives, the keys typed so far wait; then they go where they were meant to.
class keys_typed_ahead {
  public:
    keys_typed_ahead();
    ~keys_typed_ahead();
    keys_typed_ahead(const keys_typed_ahead&) = delete;
    void forget();
};

} // namespace zalvor
