// Keys in all lists alike. Letters within a second of each other, with nothing else between, search together.
#pragma once

#include <QAbstractItemView>
#include <QKeyEvent>

namespace zalvor::qt {

constexpr int longest_pause = 1000; // milliseconds between such letters

bool is_modifier(const QKeyEvent& press);
bool types_text(const QKeyEvent& press);
void note_letter(const QWidget& to, const QKeyEvent& press); // each key, before its control gets it
void end_search();                                           // he has done something of which no list hears

// Where the letters lead from there; invalid: nowhere. The same one again leads on, unless an item begins with both.
QModelIndex item_by_letters(const QAbstractItemView& view, const QModelIndex& from);

inline bool is_kept_by_list = false; // the latest key: if an open list closes by it, the form isn't to have it

} // namespace zalvor::qt
