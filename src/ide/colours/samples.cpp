/*
 * Holds the fixed sample texts, one list of lines for each page of a scheme. A line is a row of
 * pieces from left to right, and each piece names the class whose colours it shows and which a
 * click on it selects. An element added to a page in the table of scheme elements needs a piece
 * here too, or the sample can't show it or lead to it.
 */
#include "ide/colours/samples.h"

namespace zalvor {

namespace {

using c = colour_class;

// Spaces count as part of the piece they are in. The indent of line [3] is a background piece, so
// a click there selects the background, while the space after "Mean" still selects the global
// name.
const std::vector<sample_line> syntax_lines = {
    {{c::line_number, U"[0]  "},
     {c::local_name, U"r"},
     {c::primitive, U"←"},
     {c::global_name, U"Mean "},
     {c::local_name, U"y"},
     {c::primitive, U";"},
     {c::local_system_variable, U"⎕IO"}},
    {{c::line_number, U"[1]  "}, {c::comment, U"⍝ A comment"}},
    {{c::line_number, U"[2]  "},
     {c::keyword, U":If "},
     {c::number, U"0"},
     {c::primitive, U"="},
     {c::primitive, U"≢"},
     {c::local_name, U"y"}},
    {{c::line_number, U"[3]  "}, {c::background, U"    "}, {c::system_function, U"⎕SIGNAL "}, {c::number, U"11"}},
    {{c::line_number, U"[4]  "}, {c::keyword, U":EndIf"}},
    {{c::line_number, U"[5]  "},
     {c::label, U"Next:"},
     {c::local_name, U"r"},
     {c::primitive, U"←"},
     {c::idiom, U"+/÷≢"},
     {c::background, U" "},
     {c::local_name, U"y"}},
    {{c::line_number, U"[6]  "}, {c::global_system_variable, U"⎕PP"}, {c::primitive, U"←"}, {c::number, U"3.25"}},
    {{c::line_number, U"[7]  "}, {c::text, U"'some text'"}, {c::background, U" "}, {c::searched, U"found"}},
    {{c::line_number, U"[8]  "},
     {c::direct_function, U"dfn"},
     {c::primitive, U"←{⍵}"},
     {c::background, U"  "},
     {c::monadic_operator, U"mop"},
     {c::primitive, U"←{⍺⍺ ⍵}"}},
    {{c::line_number, U"[9]  "}, {c::dyadic_operator, U"dop"}, {c::primitive, U"←{⍺⍺ ⍵⍵ ⍵}"}},
    {{c::line_number, U"[10] "}, {c::gui_property, U"Caption"}, {c::primitive, U"←"}, {c::local_gui_property, U"Text"}},
    {{c::line_number, U"[11] "}, {c::error, U":Els"}, {c::background, U"   background"}},
};

// Seven lines of one piece each; they are shown below one another, though the source sets them in
// two columns.
const std::vector<sample_line> variable_lines = {
    {{c::text_vector, U"Character vector"}},    {{c::text_matrix, U"Character matrix"}},
    {{c::vector_of_texts, U"Vector of texts"}}, {{c::numeric_array, U"1 2 3 4.5"}},
    {{c::mixed_array, U"1 'two' 3"}},           {{c::object_representation, U"∇ representation"}},
    {{c::read_only_text, U"Read-only text"}},
};

const std::vector<sample_line> session_lines = {
    {{c::session, U"      ⍳5"}},
    {{c::session, U"1 2 3 4 5"}},
    {{c::session_input, U"      2+⍳5      a line being changed"}},
    {{c::session, U""}},
    {{c::pendent_function, U"[1]  Outer    pendent"}},
    {{c::suspended_function, U"[4]  Inner    suspended"}},
    {{c::traced_line, U"[5]  r←x÷y    the line that is traced"}},
};

const std::vector<sample_line> status_lines = {
    {{c::information, U"Information"}},
    {{c::warning, U"A warning"}},
    {{c::error_message, U"An error"}},
};

} // namespace

// The reference is to a constant of this file, so callers may keep it while the program runs. A
// page without a case of its own gets the status texts.
const std::vector<sample_line>& ide_sample_text(scheme_page page) {
    switch (page) {
    case scheme_page::syntax: return syntax_lines;
    case scheme_page::variables: return variable_lines;
    case scheme_page::session: return session_lines;
    default: return status_lines;
    }
}

} // namespace zalvor
