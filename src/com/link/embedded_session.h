// A session that another program has started to have its objects: `zalvor -Embedding calc.zws`. Nobody types there, and
// it ends with the last program that has an object of it.
#pragma once

#include <string>

namespace zalvor {

void link_begin_embedded(); // before the workspace is loaded
void link_serve_starter();  // afterwards: now the program that has started us can have its objects

void link_outlive_input(); // a program that holds the interpreter may still call it when its own input has ended

// What the session has written so far. A program that gets no object is told this, since it may say why. It is kept
// until link_has_served says that a program has got one.
std::string link_first_words();
void link_has_served();

constexpr char link_to_starter[] = "Zalvor_objects_link"; // the variable that names the server's end of their stream

} // namespace zalvor
