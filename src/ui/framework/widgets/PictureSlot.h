#pragma once

#include <string>

#include "engine/object/Asset.h"
#include "engine/task/Task.h"

namespace Qel {

class Sprite;
class SpriteImage;

// An image whose picture has to be loaded. It is off until the picture is there, and a late one never replaces a newer
// one.
class PictureSlot {
 public:
  // Of the served content. An empty path leaves the image off.
  void Load(std::string path, std::string fallbackPath = {});
  // By its address: news, banners, the shop's pictures. An empty address leaves the image off.
  void LoadFromWeb(std::string url);
  // Whatever a load returns, such as one of UISpriteManager's. The image stays off if that is empty or fails.
  void Show(Task<AssetRef<Sprite>> picture);
  void Clear();
  // Ends when the picture is there, or is known to be missing.
  Task<> Loading() const { return loading; }

  Ref<SpriteImage> image;

 private:
  Task<> loading;
};

}  // namespace Qel
