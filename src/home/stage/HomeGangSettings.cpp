/*
 * Describes how the settings' fields are read, and picks the values for a gang and its place. Of
 * finds a gang's settings or makes default ones, and GetGangPosition then selects the pose in
 * them. Balloon positions are selected in the same way from their own settings.
 */
#include "home/stage/HomeGangSettings.h"

#include "assets/ResourceManager.h"
#include "core/game/Character.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const RegisteredSettings<HomeGangSettings> registered;
const RegisteredSettings<ChatBalloonSettings> registeredBalloons;

}  // namespace

void HomeGangSettings::GangPosition::Fields(FieldVisitor& f) {
  // The quoted names here and below are the keys of the stored data, so renaming one cuts it off
  // from existing assets.
  f("position", position);
  f("rotation", rotation);
  f("scale", scale);
}

void HomeGangSettings::MenuCamera::Fields(FieldVisitor& f) {
  f("position", position);
  f("rotation", rotation);
  f("size", size);
}

void HomeGangSettings::GangMenuCameraSettings::Fields(FieldVisitor& f) {
  f("normalViewCamera", normalViewCamera);
  f("wholeBodyViewCamera", wholeBodyViewCamera);
  f("headPartsViewCamera", headPartsViewCamera);
}

void HomeGangSettings::Fields(FieldVisitor& f) {
  f("center", center);
  f("left", left);
  f("right", right);
  f("chatBalloonHeight", chatBalloonHeight);
  f("gangMenuCameraSettings", gangMenuCameraSettings);
}

AssetRef<HomeGangSettings> HomeGangSettings::Of(Game::CharacterId gang) {
  const Game::CharacterRecord* record = Game::Character::Master::GetRecordById(gang);
  // A gang without a record still gets a usable object, so callers needn't check for null. By
  // default LEFT then stands at x = -0.3, z = 2.8.
  if (!record) return MakeAsset<HomeGangSettings>();
  // This looks up what is loaded already and doesn't wait, so the answer for a gang can change
  // once its resources have arrived.
  const auto own = ResourceManager::I()->GetAsset<HomeGangSettings>(record->HomeSettingsPath());
  return own ? own : MakeAsset<HomeGangSettings>();
}

const HomeGangSettings::GangPosition& HomeGangSettings::GetGangPosition(HomeLobbyPlace place) const {
  if (place == HomeLobbyPlace::LEFT) return left;
  return place == HomeLobbyPlace::RIGHT ? right : center;
}

void ChatBalloonSettings::Fields(FieldVisitor& f) {
  f("center", center);
  f("left", left);
  f("right", right);
}

const Vec3& ChatBalloonSettings::GetChatBalloonPosition(HomeLobbyPlace place) const {
  if (place == HomeLobbyPlace::LEFT) return left;
  return place == HomeLobbyPlace::RIGHT ? right : center;
}

}  // namespace Qel
