#pragma once

#include <filesystem>

#include "engine/render/Camera.h"

namespace Qel {

// Turns one picture of the studio's camera into a PNG file, with a logo, trimmed or scaled down as it is set up.
class Capture : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Writes "<parent>/<fileName>.png", and makes the folder if need be. Without a camera that has a target it writes
  // nothing. Throws std::system_error.
  void SaveCapture(const std::filesystem::path& parent = "CaptureImages", std::string_view fileName = "capture") const;
  // Renders the camera once, against the background colour.
  Image GetCapture() const;

  Ref<Camera> camera;
  Color backgroundColor{0, 0, 0, 0};
  AssetRef<Texture> logo;  // for the lower right corner; may be empty
  float logoScale = 1;
  bool isThumbnail = false;
  float thumbnailScale = 0.5f;
  bool isTrim = false;
  Vec2Int trimSize;
  Vec2Int trimStartPosition;
};

}  // namespace Qel
