#pragma once

#include "engine/object/Asset.h"
#include "engine/task/Task.h"
#include "proto/Forward.h"

namespace Qel {

class Sprite;

// The pictures of rewards and currencies, from the served content. They stay in the ResourceManager's cache; one that
// can't be loaded is empty. A catalogue that can't be loaded, or lacks the id, throws ParamException.
namespace UISpriteManager {

using Loading = Task<AssetRef<Sprite>>;

Loading LoadSprite(::common::Reward reward, bool isSmall);
Loading LoadCreditIconSprite(bool isSmall);
Loading LoadDollarIconSprite(bool isSmall);
Loading LoadVipIconSprite(bool isSmall);
// Of the shop's packs, from 1; below that the plain one.
Loading LoadCreditWithGoldIconSprite(int index, bool isSmall);
Loading LoadAccountIconSprite(int32_t iconId);
Loading LoadTicketIconSprite(int32_t ticketId, bool isSmall);

}  // namespace UISpriteManager

}  // namespace Qel
