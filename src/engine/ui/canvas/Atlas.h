#pragma once

#include <array>
#include <functional>
#include <map>

#include "engine/gpu/Texture.h"
#include "engine/object/Service.h"

namespace Qel {

// The one texture that glyphs, icons, dots and plain colour share, so that they are drawn together. Pictures are made
// at the size at which they are shown, when they are first needed. When it is full it starts afresh.
class Atlas : public Service<Atlas> {
 public:
  struct Key {
    Key(const Object& maker, int what, int size, int variant);
    auto operator<=>(const Key&) const = default;

    std::array<uint32_t, 5> numbers;
  };
  struct Picture {
    Image image;
    Vec2Int corner;  // where its maker wants the lower left pixel
  };
  struct Entry {
    Rect uv;
    Rect pixels;  // the picture's corner and size; empty if it has found no room
  };

  Atlas();

  const Entry& Find(const Key& key, const std::function<Picture()>& make);
  Texture& GetTexture() const { return *texture; }
  // Entries of an earlier generation are void.
  int Generation() const { return generation; }
  // Makes room before something that must not pause. Don't call it while canvases are drawn.
  void StartAfresh();
  // If a picture didn't fit, clears the atlas and begins a new generation. The texture grows if it filled up quickly.
  bool RenewIfFull();

 private:
  struct Shelf {
    int y = 0;
    int height = 0;
    int used = 0;
  };

  void Begin(int side);
  std::optional<Vec2Int> Reserve(Vec2Int size);
  Entry Store(const Picture& picture);

  AssetRef<Texture> texture;
  std::map<Key, Entry> entries;
  std::vector<Shelf> shelves;
  int generation = 0;
  int64_t begunInFrame = 0;
  bool isFull = false;
};

}  // namespace Qel
