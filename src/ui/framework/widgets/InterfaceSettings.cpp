/*
 * Registers two settings assets and names their fields for the visitor. The orientations are
 * nested: the asset has a list of them, and each has its own list of cameras with a name and a
 * field of view, while the icons are plain sprite references.
 */
#include "ui/framework/widgets/InterfaceSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<OrientationSettings> registeredOrientations;
const RegisteredSettings<ItemIconSpriteSettings> registeredIcons;

}  // namespace

void OrientationSettings::Camera::Fields(FieldVisitor& f) {
  f("name", name);
  f("fov", fov);
}

void OrientationSettings::Orientation::Fields(FieldVisitor& f) {
  f("name", name);
  f("cameras", cameras);
}

void OrientationSettings::Fields(FieldVisitor& f) { f("orientations", orientations); }

void ItemIconSpriteSettings::Fields(FieldVisitor& f) {
  f("creditIconSprite", creditIconSprite);
  f("dollarIconSprite", dollarIconSprite);
  f("gangGachaTicketIconSprite", gangGachaTicketIconSprite);
  f("vipIconSprite", vipIconSprite);
  f("jpyIconSprite", jpyIconSprite);
  f("creditWithDollarIconSprites", creditWithDollarIconSprites);
}

}  // namespace Qel
