/*
 * Shows a reward's own sprite, or one set in the template for its kind. Show hands the Find task
 * to a PictureSlot, which keeps the image off until the sprite is there and cancels the search if
 * another reward is shown.
 */
#include "ui/framework/widgets/RewardIcon.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "proto/common.pb.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {
namespace {

const Registered<RewardIcon> registered;

}  // namespace

void RewardIcon::Fields(FieldVisitor& f) {
  f("gangSprite", gangSprite);
  f("partsSprite", partsSprite);
  f("bulletSprite", bulletSprite);
  f("otherSprite", otherSprite);
}

void RewardIcon::Show(::common::Reward reward, bool isSmall) {
  // Set before picture.Show, which uses the image at once to clear it.
  picture.image = object->Get<SpriteImage>();
  picture.Show(Find(std::move(reward), isSmall));
}

Task<AssetRef<Sprite>> RewardIcon::Find(::common::Reward reward, bool isSmall) const {
  const AssetRef<Sprite> own = co_await UISpriteManager::LoadSprite(reward, isSmall);
  if (own) co_return own;
  switch (reward.content_case()) {
    case ::common::Reward::kGang: co_return gangSprite;
    case ::common::Reward::kParts: co_return partsSprite;
    case ::common::Reward::kBullet: co_return bulletSprite;
    // Also taken by a reward with no content set.
    default: co_return otherSprite;
  }
}

}  // namespace Qel
