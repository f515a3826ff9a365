/*
 * Packs pictures into a square texture in rows, the shelves, and remembers by key where each one
 * went. Find has a missing picture made, and Store gives it a border, gets a place from Reserve
 * and writes it. Running out of room only sets isFull: the atlas is emptied when RenewIfFull or
 * StartAfresh calls Begin, and entries found before that must be looked up again.
 */
#include "engine/ui/canvas/Atlas.h"

#include "engine/app/Screen.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

constexpr int SmallestSide = 2048;
constexpr int LargestSide = 4096;
constexpr int ShelfStep = 8;
constexpr int64_t ShortLifeInFrames = 3600;

// Enough for a match, so that none has to wait for a larger texture.
int SideFor(Vec2Int screen) {
  constexpr int MostPixelsForTheSmallest = 700'000;
  // 960 x 540 is 518,400 pixels and gets 2048; 1280 x 720 is 921,600 and gets 4096.
  return screen.x * screen.y > MostPixelsForTheSmallest ? LargestSide : SmallestSide;
}

// Adds a transparent border in the colours of the edge, so that filtering neither darkens the image nor reads a
// neighbour.
Image Bordered(const Image& image) {
  Image bordered = Image::Filled(image.size + 2, {});
  for (int y = 0; y < bordered.size.y; ++y) {
    for (int x = 0; x < bordered.size.x; ++x) {
      const Vec2Int wanted(x - 1, y - 1);
      const Vec2Int nearest = glm::clamp(wanted, Vec2Int(0), image.size - 1);
      bordered.At(x, y) = image.At(nearest.x, nearest.y);
      if (nearest != wanted) bordered.At(x, y).a = 0;
    }
  }
  return bordered;
}

}  // namespace

Atlas::Key::Key(const Object& maker, int what, int size, int variant)
    : numbers{maker.Identity().slot, maker.Identity().generation, static_cast<uint32_t>(what),
              static_cast<uint32_t>(size), static_cast<uint32_t>(variant)} {}

Atlas::Atlas() { StartAfresh(); }

void Atlas::StartAfresh() {
  const int side = SideFor(Screen::I()->Size());
  Begin(texture ? std::max(side, texture->Size().x) : side);  // one that had to grow stays large
}

void Atlas::Begin(int side) {
  // A change of size replaces the texture, so a reference from GetTexture doesn't outlast this.
  if (!texture || texture->Size().x != side) {
    texture = MakeAsset<Texture>(TextureDescription{.size = Vec2Int(side)});
  }
  entries.clear();
  shelves.clear();
  ++generation;
  begunInFrame = Time::FrameCount();
  isFull = false;

  const Image white = Image::Filled({2, 2}, {});
  // Reserved first on empty shelves, so it always lies at (0, 0) and there is always room for it.
  texture->Write(*Reserve(white.size), white.size, white.AsBytes());
}

bool Atlas::RenewIfFull() {
  const int side = texture->Size().x;
  const int64_t life = Time::FrameCount() - begunInFrame;
  // If even the largest texture was begun in this very frame, clearing it again would only lose
  // what the frame has just stored.
  if (!isFull || (side == LargestSide && life == 0)) return false;
  Begin(life < ShortLifeInFrames ? std::min(side * 2, LargestSide) : side);
  return true;
}

const Atlas::Entry& Atlas::Find(const Key& key, const std::function<Picture()>& make) {
  const auto found = entries.find(key);
  // An empty entry is kept as well, so a picture without room isn't made again before the next
  // generation. The reference holds until Begin clears the map.
  return found != entries.end() ? found->second : entries.emplace(key, Store(make())).first->second;
}

Atlas::Entry Atlas::Store(const Picture& picture) {
  if (picture.image.pixels.empty()) return {};
  const Image bordered = Bordered(picture.image);
  const std::optional<Vec2Int> corner = Reserve(bordered.size);
  isFull |= !corner;
  if (!corner) return {};

  texture->Write(*corner, bordered.size, bordered.AsBytes());
  const Vec2 side = texture->Size();
  // The uv leaves out the border: a 10 x 10 image whose border starts at (0, 8) covers the texels
  // from (1, 9) to (11, 19).
  return {Rect::MinMax(Vec2(*corner + 1) / side, Vec2(*corner + 1 + picture.image.size) / side),
          Rect::MinMax(picture.corner, picture.corner + picture.image.size)};
}

std::optional<Vec2Int> Atlas::Reserve(Vec2Int size) {
  const int side = texture->Size().x;
  // Rounds up to a multiple of 8, 13 to 16 for instance, so that pictures of similar height share
  // a shelf.
  const int height = (size.y + ShelfStep - 1) / ShelfStep * ShelfStep;
  auto shelf = std::ranges::find_if(
      shelves, [&](const Shelf& each) { return each.height == height && each.used + size.x <= side; });
  if (shelf == shelves.end()) {
    const int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
    if (y + height > side || size.x > side) return std::nullopt;
    shelf = shelves.insert(shelves.end(), {y, height});
  }
  // The old `used` is the picture's x, and the shelf moves on by its width.
  return Vec2Int(std::exchange(shelf->used, shelf->used + size.x), shelf->y);
}

}  // namespace Qel
