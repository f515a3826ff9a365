#pragma once

#include "core/game/CharacterId.h"
#include "engine/base/Math.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// Where a gang stands on the lobby's street, seen from the camera. Team mates stand beside the player.
enum class HomeLobbyPlace { CENTER, LEFT, RIGHT };

// How one gang is shown in the lobby and its menus: "Actors/{name}/{name}_HomeSettings". The defaults are those of the
// street corner, so an asset names only what is special about its gang.
struct HomeGangSettings : Asset {
  struct GangPosition {
    void Fields(FieldVisitor& f);

    Vec3 position;
    Vec3 rotation;  // in degrees
    Vec3 scale{1, 1, 1};
  };

  // A camera of the gang menu, which looks at a gang from the front.
  struct MenuCamera {
    void Fields(FieldVisitor& f);

    Vec3 position;
    Vec3 rotation;   // in degrees
    float size = 1;  // half the height that it sees, in metres
  };

  struct GangMenuCameraSettings {
    void Fields(FieldVisitor& f);

    MenuCamera normalViewCamera{{-0.36f, 0.91f, 5}, {0, 180, 0}, 1.3f};
    MenuCamera wholeBodyViewCamera{{0, 1, 5}, {0, 180, 0}, 1.3f};
    MenuCamera headPartsViewCamera{{-0.2f, 1.4f, 5}, {0, 180, 0}, 0.7f};
  };

  // The gang's own settings if its pack is loaded and has any, or else the defaults.
  static AssetRef<HomeGangSettings> Of(Game::CharacterId gang);

  void Fields(FieldVisitor& f);
  const GangPosition& GetGangPosition(HomeLobbyPlace place) const;

  GangPosition center{{0.6f, 0, 2}, {0, 188, 0}};
  GangPosition left{{-0.3f, 0, 2.8f}, {0, 180, 0}};
  GangPosition right{{1.4f, 0, 2.8f}, {0, 196, 0}};
  float chatBalloonHeight = 1.7f;
  GangMenuCameraSettings gangMenuCameraSettings;
};

// Where team mates' balloons float on the street: "System/HomeChatBalloonSettings".
struct ChatBalloonSettings : Asset {
  void Fields(FieldVisitor& f);
  const Vec3& GetChatBalloonPosition(HomeLobbyPlace place) const;

  // From where the gang stands.
  Vec3 center;
  Vec3 left;
  Vec3 right;
};

}  // namespace Qel
