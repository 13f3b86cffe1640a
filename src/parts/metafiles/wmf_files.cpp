/*
 * Converts between bare records, which can be played or joined, and whole files, which have a
 * placeable and a plain header before them. Reading takes the headers off, has the walker check
 * the records, and encloses these so that their settings and objects end with them. Writing
 * measures the records with the same walker to fill in the headers.
 */
#include "parts/metafiles/wmf_files.h"

#include "parts/metafiles/wmf_walk.h"

namespace zalvor {

namespace {

using wmf::parameters, wmf::record;

constexpr std::uint32_t placeable_key = 0x9AC6CDD7;
constexpr int hundredths_in_an_inch = 2540, our_units_in_an_inch = 575; // so 16 bits reach 56 inches
constexpr int in_memory = 1, on_disk = 2, header_words = 9, version = 0x300;

struct placement {
    rect units;
    int in_an_inch;

    extent real_size() const {
        return {std::abs(units.width()) * hundredths_in_an_inch / in_an_inch,
                std::abs(units.height()) * hundredths_in_an_inch / in_an_inch};
    }
};

std::optional<placement> read_placement(wmf::reader& file) {
    // Reading goes on in a copy, so that bytes without the key leave the caller's reader where it
    // was.
    wmf::reader in = file;
    if (in.two_words() != placeable_key) return {};
    in.word(); // a handle
    const placement found{{in.word(), in.word(), in.word(), in.word()}, in.count()};
    in.two_words(); // reserved
    in.word();      // the checksum, which many writers get wrong
    file = in;
    return found;
}

std::string placeable_header(extent real_size) {
    const auto units = [](std::int64_t hundredths) {
        // The product is worked out in 64 bits. One inch, 2540, becomes 575 units, and results
        // above 32767 are cut to that.
        return int(std::clamp<std::int64_t>(hundredths * our_units_in_an_inch / hundredths_in_an_inch, 0, INT16_MAX));
    };
    parameters header;
    header.two_words(placeable_key).word(0).two_words(0).word(units(real_size.width)).word(units(real_size.height));
    header.word(our_units_in_an_inch).two_words(0);
    int checksum = 0;
    for (wmf::reader in(header.plain()); !in.rest.empty();) checksum ^= in.count();
    return header.word(checksum).plain();
}

// Whatever they set or make is undone after them.
std::string enclosed(std::string_view records) {
    std::string all = parameters().as(record::save).append(records);
    // The walk is taken to succeed, so the records must have passed one before. Restores are added
    // before discards, so that the objects are no longer selected when they go.
    const wmf::survey found = *wmf::walk(all);
    for (std::size_t i = 0; i < found.saves_left; ++i) all += parameters{wmf::latest_save}.as(record::restore);
    for (const int place : found.objects_left) all += parameters{place}.as(record::discard);
    return all;
}

} // namespace

std::optional<wmf_contents> wmf_from_file(std::string_view bytes) {
    constexpr rect without_any_size = {0, 0, 1000, 1000};
    wmf::reader file(bytes);
    const std::optional<placement> placed = read_placement(file);
    wmf::reader header(file.bytes(header_words * wmf::word_bytes));
    if (header.count() > on_disk || header.count() != header_words || (placed && placed->in_an_inch == 0)) return {};
    const std::optional<wmf::survey> found = wmf::walk(file.rest);
    if (file.ran_out || !found || !found->has_end || found->most_objects > UINT16_MAX) return {};
    const std::string window = found->has_window ? "" : wmf_window(placed ? placed->units : without_any_size);
    // The length found leaves out the end record; with it, nothing put after these records would
    // be played.
    return wmf_contents{enclosed(window + std::string(file.rest.substr(0, found->length))),
                        placed ? std::optional(placed->real_size()) : std::nullopt};
}

std::string wmf_to_file(std::string_view records, extent real_size) {
    const std::string body = std::string(records) + parameters().as(record::end);
    const wmf::survey found = wmf::walk(records).value_or(wmf::survey{});
    parameters header{in_memory, header_words, version};
    header.two_words(header_words + body.size() / wmf::word_bytes).word(found.most_objects);
    // Sizes count 16-bit words. The longest record has at least 3, for the end record that is
    // added here is not in the survey.
    header.two_words(std::max(found.longest, wmf::head_words)).word(0);
    return placeable_header(real_size) + header.plain() + body;
}

std::string wmf_window(rect units) {
    return parameters{wmf::stretching_map_mode}.as(record::map_mode) +
           parameters{units.top, units.left}.as(record::window_origin) +
           parameters{units.height(), units.width()}.as(record::window_extent);
}

} // namespace zalvor
