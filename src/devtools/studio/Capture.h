#pragma once

#include <filesystem>

#include "engine/render/Camera.h"

namespace Qel {

// Turns one picture of the studio's camera into a PNG file, with a logo, cropping or scaling if its fields ask for
// them.
class Capture : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Writes "<parent>/<fileName>.png", and creates the folder if needed. If the camera has no target, it writes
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
