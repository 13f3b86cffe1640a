#include "session/commands/error_report.h"

#include "core/doors/callin.h"
#include "core/errors/dmx.h"
#include "core/functions/dfn.h"
#include "runtime/text/utf.h"
#include "session/commands/stack_report.h"
#include "session/display/source_text.h"

namespace zalvor {

namespace {

// The defined function that has failed. Null: the error lies in a direct function, or in no function at all.
const context_frame* failed_function() {
    const si_frame* f = si_top();
    for (; !is_dfn(f) && !si_begins_stack(f) && !si_is_native_call_frame(f); f = f->below())
        if (si_is_defined_level(f)) return static_cast<const context_frame*>(f);
    return nullptr;
}

std::u16string sirep_error_message(const context_frame* in) {
    const std::u16string error = dmx_error_text();
    if (!in) return error;
    return u"Function \"" + si_function_name(in->function) + u"\" caused a \"" + error + u"\" on line " +
           utf16_digits(in->line);
}

std::u16string sirep_stack_text() {
    std::u16string text;
    for (const si_level& level : si_levels())
        text += sirep_level_name(level, level_names::qualified) + u'[' + utf16_digits(level.line) + u"]\n";
    return text.empty() ? u"Stack not available.\n On line zero of a function?\n Error has been []Signalled?" : text;
}

std::u16string sirep_source_text(const context_frame* of) {
    if (!of) return u"Source not available (On line zero of a function?)\n";
    std::u16string text;
    for (const std::u32string& line : disp_function_lines(of->function)) text += utf16_from_utf32(line) + u'\n';
    return text.empty() ? u"Source not available\n" : text;
}

} // namespace

void err_report_fill(err_report& report) {
    const context_frame* const failed = failed_function();
    report = {sirep_error_message(failed), sirep_stack_text(), sirep_source_text(failed), dmx_error_text(),
              dmx_reason()};
}

} // namespace zalvor
