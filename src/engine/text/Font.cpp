/*
 * Opens font bytes with HarfBuzz, which turns strings into placed glyphs, and with FreeType, which
 * turns one glyph into a coverage bitmap. Both libraries read the bytes in place, so a Font keeps
 * them for as long as its Faces exist. Shape gives glyph indices and lengths that hold for every
 * size; Rasterize takes such an index with a pixel size. Both work on state shared by the whole
 * Font, the shaping buffer and the face's current size, so calls on one Font must not overlap.
 */
#include "engine/text/Font.h"

#include <freetype/freetype.h>
#include <freetype/ftglyph.h>
#include <freetype/ftstroke.h>
#include <hb.h>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"

namespace Qel {
namespace {

constexpr float SubpixelsPerPixel = 64;
constexpr char32_t Malformed = U'\uFFFD';  // the text's decoder has already reported the error
constexpr std::string_view SystemFolder = "/usr/share/fonts/opentype/noto/";

AssetDraft DecodeFont(const AssetData& data) {
  return {{}, [data](const FieldReader::AssetFinder&) -> AssetRef<Asset> { return MakeAsset<Font>(data); }};
}
const AssetReader trueTypeReader(".ttf", &DecodeFont);
const AssetReader openTypeReader(".otf", &DecodeFont);

// Mapped, not read: a text touches few pages of these twenty megabytes.
AssetData MapFile(const std::string& path) {
  // The blob travels with the bytes, which are valid only while it lives. A file that can't be
  // opened gives an empty blob, and its zero bytes make the Font constructor throw.
  const std::shared_ptr<hb_blob_t> blob(hb_blob_create_from_file(path.c_str()), &hb_blob_destroy);
  unsigned size = 0;
  const char* bytes = hb_blob_get_data(blob.get(), &size);
  return {path, AsBytes({bytes, size}), blob};
}

// Replaces the glyph with the outer border of its stroke. If a step fails, the glyph stays as it
// was and is drawn without growth.
void Grow(FT_Library library, FT_Glyph& glyph, float pixels) {
  FT_Stroker stroker = nullptr;
  if (FT_Stroker_New(library, &stroker) != 0) return;
  FT_Stroker_Set(stroker, std::lround(pixels * SubpixelsPerPixel), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND,
                 0);
  FT_Glyph_StrokeBorder(&glyph, stroker, /*inside=*/false, /*destroy=*/true);
  FT_Stroker_Done(stroker);
}

}  // namespace

// HarfBuzz places the glyphs and FreeType draws them.
struct Font::Faces {
  ~Faces() {
    hb_buffer_destroy(buffer);
    hb_font_destroy(shaper);
    // This frees the face too.
    FT_Done_FreeType(library);
  }

  FT_Library library = nullptr;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;
  hb_buffer_t* buffer = hb_buffer_create();
};

Font::Font(AssetData source) : data(std::move(source)), faces(std::make_unique<Faces>()) {
  if (FT_Init_FreeType(&faces->library) != 0 ||
      FT_New_Memory_Face(faces->library, data.bytes.data(), data.bytes.size(), 0, &faces->face) != 0 ||
      !FT_IS_SCALABLE(faces->face)) {
    throw AssetError(data.path + " doesn't open as a font");
  }
  // Nothing is copied. Each HarfBuzz object holds a reference to the one it was made from, so the
  // local references can go. Both libraries open face 0, so that a glyph index from one is valid
  // in the other.
  hb_blob_t* blob =
      hb_blob_create(AsText(data.bytes).data(), data.bytes.size(), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  faces->shaper = hb_font_create(face);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
}

Font::~Font() = default;

bool Font::HasGlyphFor(char32_t character) const { return FT_Get_Char_Index(faces->face, character) != 0; }

RecycledVector<FontGlyph> Font::Shape(std::u32string_view characters) {
  hb_buffer_t* buffer = faces->buffer;
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(characters.data()), characters.size(), 0, -1);
  hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
  // Picks the Japanese forms where a font has regional ones for a character. The guess below fills
  // in only what is still unset, here the script.
  hb_buffer_set_language(buffer, hb_language_from_string("ja", -1));
  hb_buffer_guess_segment_properties(buffer);
  // A caret must be able to stand between any two letters.
  const hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
  hb_shape(faces->shaper, buffer, &noLigatures, 1);

  RecycledVector<FontGlyph> glyphs(hb_buffer_get_length(buffer));
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, nullptr);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  // HarfBuzz answers in font units, as no other scale was set. With 1000 units per em, an advance
  // of 500 becomes 0.5, or 16 at size 32.
  const float unit = 1.0f / faces->face->units_per_EM;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    glyphs[i] = {infos[i].codepoint, infos[i].cluster, positions[i].x_advance * unit,
                 Vec2(positions[i].x_offset, positions[i].y_offset) * unit};
    const char32_t character = characters[infos[i].cluster];
    // The exchange comes last, so only a glyph that is really missing sets the flag.
    if (glyphs[i].index == 0 && character != Malformed && !std::exchange(missedAGlyph, true)) {
      Log::Warning("{} has no glyph for U+{:04X}; a box stands for it, and for any other that is missing", data.path,
                   static_cast<uint32_t>(character));
    }
  }
  return glyphs;
}

GlyphBitmap Font::Rasterize(uint32_t index, int pixelSize, float growth) {
  FT_Glyph glyph = nullptr;
  if (FT_Set_Pixel_Sizes(faces->face, 0, pixelSize) != 0 ||
      FT_Load_Glyph(faces->face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
      FT_Get_Glyph(faces->face->glyph, &glyph) != 0) {
    return {};
  }
  // By reference, because growing and rendering both put another glyph into this variable.
  const Finally release([&glyph] { FT_Done_Glyph(glyph); });
  if (growth > 0) Grow(faces->library, glyph, growth);
  if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, /*destroy=*/true) != 0) return {};

  const auto& drawn = *reinterpret_cast<FT_BitmapGlyph>(glyph);
  const Vec2Int size(drawn.bitmap.width, drawn.bitmap.rows);
  // FreeType gives the top row's height above the baseline. With top 20 and 25 rows, the lower
  // edge lies at -5.
  GlyphBitmap bitmap{size, {drawn.left, drawn.top - size.y}};
  bitmap.coverage.reserve(size.x * size.y);
  for (int row = 0; row < size.y; ++row) {
    const uint8_t* first = drawn.bitmap.buffer + row * drawn.bitmap.pitch;
    bitmap.coverage.insert(bitmap.coverage.end(), first, first + size.x);
  }
  return bitmap;
}

const AssetRef<Font>& SystemFonts::Get(bool bold) {
  std::optional<AssetRef<Font>>& font = weights[bold];
  if (font) return *font;
  // Set before the attempt, so that after a failed one later calls return the empty font and don't
  // open the file again.
  font.emplace();
  try {
    font = MakeAsset<Font>(MapFile(fmt::format("{}NotoSansCJK-{}.ttc", SystemFolder, bold ? "Bold" : "Regular")));
  } catch (const AssetError&) {
    Log::Failure("texts stay blank without the package fonts-noto-cjk");
  }
  return *font;
}

}  // namespace Qel
