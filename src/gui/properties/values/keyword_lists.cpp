#include "gui/properties/values/keyword_lists.h"

#include "gui/classes/class_tables.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

// clang-format off
constexpr keyword_list gui_style_names{u"Invalid Style Type: ", {
    {u"Push", gui_style::push}, {u"Toggle", gui_style::toggle}, {u"Check", gui_style::check},
    {u"Radio", gui_style::radio}, {u"DefPush", gui_style::def_push}, {u"Multi", gui_style::multi},
    {u"Single", gui_style::single}, {u"DropEdit", gui_style::drop_edit}, {u"Drop", gui_style::drop},
    {u"Simple", gui_style::simple}, {u"BlackFrame", gui_style::black_frame}, {u"GrayFrame", gui_style::gray_frame},
    {u"GreyFrame", gui_style::grey_frame}, {u"WhiteFrame", gui_style::white_frame}, {u"BlackBox", gui_style::black_box},
    {u"GrayBox", gui_style::gray_box}, {u"GreyBox", gui_style::grey_box}, {u"WhiteBox", gui_style::white_box},
    {u"Vert", gui_style::vert}, {u"Horz", gui_style::horz}, {u"Msg", gui_style::msg}, {u"Info", gui_style::info},
    {u"Warn", gui_style::warn}, {u"Error", gui_style::error}, {u"Query", gui_style::query},
    {u"Point", gui_style::point}, {u"Line", gui_style::line}, {u"Rect", gui_style::rect},
    {u"Ellipse", gui_style::ellipse}, {u"Circle", gui_style::circle}, {u"None", gui_style::none},
    {u"CapsLock", gui_style::caps_lock}, {u"NumLock", gui_style::num_lock}, {u"ScrollLock", gui_style::scroll_lock},
    {u"InsRep", gui_style::ins_rep}, {u"KeyMode", gui_style::key_mode}, {u"Pause", gui_style::pause},
    {u"CurObj", gui_style::cur_obj}, {u"DQLen", gui_style::dq_len}, {u"TRAP", gui_style::trap}, {u"SI", gui_style::si},
    {u"IO", gui_style::io}, {u"ML", gui_style::ml}, {u"Standard", gui_style::standard},
    {u"Selection", gui_style::selection}, {u"Standard", gui_style::standard_sheet}, {u"Wizard", gui_style::wizard},
    {u"ThreadCount", gui_style::thread_count}, {u"DropDown", gui_style::drop_down},
    {u"VSeparator", gui_style::v_separator}, {u"HSeparator", gui_style::h_separator}, {u"Large", gui_style::large},
    {u"Small", gui_style::small}, {u"Wizard97", gui_style::wizard97}, {u"Standalone", gui_style::standalone},
    {u"Embedded", gui_style::embedded}, {u"MMStats", gui_style::mm_stats}, {u"CommandLink", gui_style::command_link},
    {u"Split", gui_style::split}, {u"TID", gui_style::tid}}};

constexpr keyword_list coord_words{u"Invalid Coord Type: ", {
    {u"Prop", gui_coord_mode::prop}, {u"Pixel", gui_coord_mode::pixel}, {u"Inherit", gui_coord_mode::inherit},
    {u"User", gui_coord_mode::user}, {u"Cell", gui_coord_mode::cell}, {u"ScaledPixel", gui_coord_mode::scaled_pixel},
    {u"RealPixel", gui_coord_mode::real_pixel}}};

constexpr keyword_list align_words{u"Invalid align type: ", {
    {u"None", gui_align::none}, {u"Top", gui_align::top}, {u"Left", gui_align::left}, {u"Right", gui_align::right},
    {u"Bottom", gui_align::bottom}, {u"Center", gui_align::center}, {u"Centre", gui_align::centre},
    {u"TopLeft", gui_align::top_left}, {u"TopRight", gui_align::top_right}, {u"BottomLeft", gui_align::bottom_left},
    {u"BottomRight", gui_align::bottom_right}, {u"Both", gui_align::both}, {u"", gui_align::none}}};

constexpr keyword_list justify_words{u"Invalid justification type: ", {
    {u"None", gui_justify::none}, {u"Left", gui_justify::left}, {u"Right", gui_justify::right},
    {u"Center", gui_justify::center}, {u"Centre", gui_justify::centre}, {u"", gui_justify::none}}};

constexpr keyword_list edge_style_words{u"Invalid 3D type: ", {
    {u"None", gui_edge_style::none}, {u"Plinth", gui_edge_style::plinth}, {u"Recess", gui_edge_style::recess},
    {u"Groove", gui_edge_style::groove}, {u"Ridge", gui_edge_style::ridge}, {u"Shadow", gui_edge_style::shadow},
    {u"Default", gui_edge_style::by_default}, {u"Dialog", gui_edge_style::dialog}, {u"", gui_edge_style::none}}};

constexpr keyword_list translate_words{u"Invalid translation type: ", {
    {u"None", gui_translate::none}, {u"Translate", gui_translate::translate}, {u"Inherit", gui_translate::inherit},
    {u"ANSI", gui_translate::ansi}}};

constexpr keyword_list vertical_attach_words{u"Invalid Attachment: ", {
    {u"None", gui_attachment::none}, {u"Top", gui_attachment::near_edge}, {u"Bottom", gui_attachment::far_edge},
    {u"Left", gui_attachment::near_edge}, {u"Right", gui_attachment::far_edge}, {u"", gui_attachment::none}}};

constexpr keyword_list horizontal_attach_words{u"Invalid Attachment: ", {
    {u"None", gui_attachment::none}, {u"Left", gui_attachment::near_edge}, {u"Right", gui_attachment::far_edge},
    {u"Top", gui_attachment::near_edge}, {u"Bottom", gui_attachment::far_edge}, {u"", gui_attachment::none}}};

constexpr keyword_list file_mode_words{u"Bad file mode: ", {
    {u"Write", gui_file_mode::write}, {u"Read", gui_file_mode::read}, {u"", gui_file_mode::read}}};

constexpr keyword_list field_type_words{u"Bad field type: ", {
#define FIELD_TYPE(name, keyword, contents, as_text) {u"" keyword, gui_field_type::name},
#include "gui/classes/field_types.inc"
#undef FIELD_TYPE
}};

constexpr keyword_list date_field_words{u"Bad field type: ", {
    {u"", gui_date_field::none}, {u"Date", gui_date_field::date}, {u"LongDate", gui_date_field::long_date},
    {u"DateCentury", gui_date_field::date_century}, {u"Time", gui_date_field::time},
    {u"Custom", gui_date_field::custom}}};

constexpr keyword_list view_words{u"Invalid value: ", {
    {u"Icon", gui_view::icon}, {u"SmallIcon", gui_view::small_icon}, {u"List", gui_view::list},
    {u"Report", gui_view::report}, {u"Tile", gui_view::tile}}};

constexpr keyword_list dockable_words{u"Invalid Dockable value: ", {
    {u"Never", gui_dockable::never}, {u"Always", gui_dockable::always}, {u"Disabled", gui_dockable::disabled}}};

constexpr keyword_list input_mode_words{u"Invalid Input Mode: ", {
    {u"Scroll", gui_input_mode::scroll}, {u"InCell", gui_input_mode::in_cell},
    {u"AlwaysScroll", gui_input_mode::always_scroll}, {u"AlwaysInCell", gui_input_mode::always_in_cell},
    {u"AutoEdit", gui_input_mode::auto_edit}, {u"", gui_input_mode::scroll}}};

constexpr keyword_list tree_style_words{u"Invalid Tree Style: ", {
    {u"LinesOnly", tree_style::lines}, {u"ImagesOnly", tree_style::images},
    {u"ImagesAndLines", tree_style::images | tree_style::lines},
    {u"AllImagesOnly", tree_style::on_all_rows | tree_style::images},
    {u"AllImagesAndLines", tree_style::on_all_rows | tree_style::images | tree_style::lines}}};

constexpr keyword_list cell_select_words{u"Invalid grid selection type: ", {
    {u"Any", cell_select::any}, {u"Multi", cell_select::multi}, {u"Rows", cell_select::rows},
    {u"MultiRows", cell_select::multi_rows}, {u"Columns", cell_select::columns},
    {u"MultiColumns", cell_select::multi_columns}, {u"Whole", cell_select::whole}, {u"Partial", cell_select::partial},
    {u"MultiPartial", cell_select::multi_partial}, {u"None", cell_select::none}}};

constexpr keyword_list instance_mode_words{u"Invalid Instance Mode: ", {
    {u"ExistingFirst", gui_instance_mode::existing_first}, {u"ExistingOnly", gui_instance_mode::existing_only},
    {u"New", gui_instance_mode::new_one}}};
// clang-format on

namespace {

struct class_styles {
    class_set of;
    gui_style usual;
    std::initializer_list<gui_style> allowed;
};

const class_styles* styles_of(gui_class of) {
    using enum gui_style;
    using c = gui_class;
    static const class_styles rows[] = {
        {{c::button}, push, {push, toggle, check, radio, def_push, command_link, split}},
        {{c::static_box},
         black_frame,
         {black_frame, gray_frame, grey_frame, white_frame, black_box, gray_box, grey_box, white_box}},
        {{c::edit, c::list, c::file_box, c::calendar, c::spinner, c::button_edit}, single, {multi, single}},
        {{c::rich_edit, c::list_view}, multi, {multi, single}},
        {{c::menu_item}, check, {check, radio}},
        {{c::separator, c::progress_bar}, horz, {vert, horz}},
        {{c::splitter}, vert, {vert, horz}},
        {{c::combo, c::combo_ex}, drop, {drop_edit, drop, simple}},
        {{c::msg_box}, msg, {msg, info, warn, error, query}},
        {{c::icon}, large, {large, small}},
        {{c::locator}, rect, {point, line, rect, ellipse, circle}},
        {{c::status_field},
         none,
         {none, caps_lock, num_lock, scroll_lock, ins_rep, key_mode, pause, cur_obj, dq_len, trap, si, io, ml,
          thread_count, tid, mm_stats}},
        {{c::track_bar}, standard, {standard, selection}},
        {{c::mm_control}, embedded, {standalone, embedded}},
        {{c::property_sheet}, standard_sheet, {standard_sheet, wizard, wizard97}},
    };
    const auto found = std::ranges::find_if(rows, [of](const class_styles& row) { return row.of.has(of); });
    return found == std::end(rows) ? nullptr : found;
}

std::optional<std::u16string> word_of(held value) {
    if (gui_is_empty(value)) return u"";
    if (!value->is_character() || value->rank() > 1) return {};
    return pock_to_u16(value.get());
}

template <class Visit> void each_word(const slot& words, Visit visit) {
    gui_require(words->is_character() || words->is_nested());
    gui_require_rank(words.value, 0, 1);
    if (words->is_character()) return visit(words.value);
    gui_each_item(words, [&](const slot& one) {
        gui_require(one->is_character());
        gui_require_rank(one.value, 0, 1);
        visit(one.value);
    });
}

} // namespace

std::optional<int> keyword_list::find(std::u16string_view name) const {
    for (const gui_keyword& keyword : words)
        if (keyword.name.size() == name.size() && rt_wcsicmp(keyword.name, name) == 0) return keyword.code;
    return {};
}

int keyword_list::parse(held value) const {
    if (const auto name = word_of(value))
        if (const auto code = find(*name)) return *code;
    gui_bad_value(complaint, value);
}

std::u16string_view keyword_list::name_of(int code) const {
    const auto found = std::ranges::find(words, code, &gui_keyword::code);
    return found == words.end() ? u"" : found->name;
}

gui_class gui_parse_type(held value) {
    gui_require(value->is_character());
    if (const auto name = word_of(value))
        if (const auto found = gui_find_class(*name)) return *found;
    gui_bad_value(u"Invalid object type: ", value);
}

gui_style gui_default_style(gui_class of) {
    const class_styles* const styles = styles_of(of);
    return styles ? styles->usual : gui_style::push;
}

gui_style gui_parse_style(gui_class of, held value) {
    if (gui_is_empty(value)) return gui_default_style(of);
    const class_styles* const styles = styles_of(of);
    if (const auto name = word_of(value); name && styles)
        for (const gui_style style : styles->allowed)
            if (rt_wcsicmp(gui_style_names.name_of(int(style)), *name) == 0) return style;
    gui_bad_value(gui_style_names.complaint, value);
}

gui_button_set gui_msgbox_buttons(held words) {
    using enum gui_button_set;
    static const keyword_list sets{u"",
                                   {{u"OK\n", ok},
                                    {u"OK\nCANCEL\n", ok_cancel},
                                    {u"ABORT\nRETRY\nIGNORE\n", abort_retry_ignore},
                                    {u"YES\nNO\nCANCEL\n", yes_no_cancel},
                                    {u"YES\nNO\n", yes_no},
                                    {u"RETRY\nCANCEL\n", retry_cancel}}};
    std::u32string lines;
    for (const std::u32string& row : text_rows(words))
        if (const std::size_t last = row.find_last_not_of(U' '); last != row.npos)
            lines += row.substr(0, last + 1) + U'\n';
    const auto set = sets.find(utf16_from_utf32(lines));
    gui_require(set.has_value());
    return gui_button_set(*set);
}

std::uint16_t gui_parse_cell_select(const slot& words) {
    std::uint16_t code = cell_select::none;
    each_word(words, [&](held one) { code |= cell_select_words.parse(one); });
    return code;
}

held gui_cell_select_names(std::uint16_t code) {
    using namespace cell_select;
    if (code & multi) code &= ~(multi_rows | multi_columns | multi_partial); // which it includes
    if (code & any) code &= ~(whole | rows | columns | partial);
    std::vector<std::u16string> names;
    for (const gui_keyword& keyword : cell_select_words.words)
        if (code == none ? keyword.code == none : keyword.code & code) names.emplace_back(keyword.name);
    return names.size() == 1 ? pock_from_wstr(names[0]) : pock_from_texts(names);
}

void gui_parse_align_list(slot& words) {
    std::vector<std::int8_t> codes;
    each_word(words, [&](held one) { codes.push_back(std::int8_t(align_words.parse(one))); });
    words.set(words->is_character() ? pock_from_int(codes[0])
                                    : pock_from_vector(element_type::int8, codes.data(), codes.size()));
}

void gui_align_names(slot& codes) {
    std::vector<std::u16string> names;
    for (const std::int64_t code : pock_ints(codes)) names.emplace_back(align_words.name_of(int(code)));
    codes.set(codes->rank() == 0 ? pock_from_wstr(names[0]) : pock_from_texts(names));
}

} // namespace zalvor
