#pragma once

#include <string>
#include <vector>

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {

// An asset with the cameras' fields of view for each way of holding the phone.
struct OrientationSettings : Asset {
  struct Camera {
    void Fields(FieldVisitor& f);

    std::string name;
    float fov = 0;
  };
  struct Orientation {
    void Fields(FieldVisitor& f);

    std::string name;
    std::vector<Camera> cameras;
  };

  void Fields(FieldVisitor& f);

  std::vector<Orientation> orientations;
};

// An asset with the icons of the currencies. UISpriteManager doesn't need it: that loads each icon by its path.
struct ItemIconSpriteSettings : Asset {
  void Fields(FieldVisitor& f);

  AssetRef<Sprite> creditIconSprite;
  AssetRef<Sprite> dollarIconSprite;
  AssetRef<Sprite> gangGachaTicketIconSprite;
  AssetRef<Sprite> vipIconSprite;
  AssetRef<Sprite> jpyIconSprite;
  std::vector<AssetRef<Sprite>> creditWithDollarIconSprites;
};

}  // namespace Qel
