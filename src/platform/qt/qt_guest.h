// Windows that another library has made, in ours: controls of .NET. They are real windows of the desktop among painted
// ones: it has to be told where they are, what lies in front of them, and that all keys are for us.
#pragma once

#include <QPointer>
#include <QWidget>
#include <QWindow>
#include <cstdint>
#include <memory>
#include <optional>

namespace zalvor::qt {

class guest_window {
  public:
    guest_window(QWidget& host, WId number);
    ~guest_window(); // its library may still want it
    guest_window(const guest_window&) = delete;

    bool lives_in(WId number) const;
    void tell_of_press() const;

    // .NET gets a click by itself, and holds it until we have been told of the press, too. For some clicks that never
    // happens. So it asks about the first one that it holds, by its number. The answer comes behind all presses that
    // are on their way: if the click is still held then, it has its turn.
    void ask_whether_presses_are_told(int about) const;
    void answer(int asked_about) const;
    void fill() const { window->setGeometry(host->rect()); }
    void move_with(const QWidget& around) const;
    void show_uncovered_part() const;

  private:
    const QPointer<QWidget> host;
    const std::unique_ptr<QWindow> window;
};

// Hands up the presses in guests that came before a time, in milliseconds of the display's clock. Call it before other
// input of that time is handed up, so that all input keeps its order. Without a time: all presses, and the answers that
// are due.
void tell_of_guest_presses(std::optional<std::uint32_t> before = {});

void move_guests(const QWidget& around); // this one has moved, with all that is in it
void uncover_guests();                   // some have come to the front, or have gone

} // namespace zalvor::qt
