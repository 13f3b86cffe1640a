// The bytes of bitmap, icon and cursor files. The readers believe nothing: what is cut or forged gives no picture.
#pragma once

#include "parts/pictures/dib.h"

namespace zalvor {

enum class fourth_byte : bool { ignored, opacity }; // of a pixel of 32 bits
dib dib_from_bmp(std::string_view file, fourth_byte meaning = fourth_byte::ignored);
std::string dib_to_bmp(const dib& picture);

// A picture without the file's header, as in a metafile. A fourth byte is the opacity, unless all are 0.
dib dib_from_packed(std::string_view bytes);
std::string dib_to_packed(const dib& picture);

// The image whose width is nearest to the wanted one. Of an animated cursor the first.
masked_dib dib_from_icon_file(std::string_view file, int wanted_width);

enum class icon_file_type : std::uint16_t { icon = 1, cursor };
std::string dib_to_icon_file(const masked_dib& icon, icon_file_type type);

dib img_gdip_bytes_to_dib(std::string_view file); // by Qt: PNG, JPEG, GIF and whatever else it reads

// The frames of a clip, which share a header and a colour table. One that is packed in runs is laid over the one
// before.
class dib_frames {
  public:
    explicit dib_frames(std::string_view format) : format(format) {}
    bool add(std::string_view frame); // false: it is damaged. An empty one changes nothing
    dib picture() const;              // after a good frame

  private:
    std::string_view format, rows;
    std::vector<std::uint8_t> indexes;
};

} // namespace zalvor
