// What a reader sees of a piece of a page.
#pragma once

#include <string>
#include <string_view>
#include <utility>

inline void replace_all(std::string& text, std::string_view what, std::string_view by) {
    // Goes on behind the inserted text, so a replacement that contains the wanted text isn't
    // replaced again.
    for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + by.size()))
        text.replace(at, what.size(), by);
}

inline std::string plain(std::string_view html) {
    std::string text;
    for (std::size_t at = 0; at < html.size();) {
        const std::size_t tag = std::min(html.find('<', at), html.size());
        text += html.substr(at, tag - at);
        at = tag == html.size() ? tag : html.find('>', tag) + 1;
    }
    // The ampersand has to come last: "&amp;lt;" ends as "&lt;", while an earlier turn would make
    // it "<".
    for (const auto& [entity, sign] : {std::pair{"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&amp;", "&"}})
        replace_all(text, entity, sign);
    return text;
}
