#pragma once

#include <vector>

#include "engine/object/Ref.h"
#include "online/masterdata/ParamBase.h"
#include "online/masterdata/texts/TextType.h"

namespace Qel {

// Catalogues in the order in which they are fetched: `{TipsCatalog::I(), Texts(type)}`.
using LoadSet = std::vector<Ref<ParamBase>>;

// What each phase of the game needs before it starts. A screen names what it needs beyond that itself.
namespace LoadSets {

LoadSet Introduction();
LoadSet Home();
LoadSet Battle();
LoadSet TutorialBattle();
// For the names, the numbers and the pictures of rewards, on a screen with texts of its own.
LoadSet Rewards(TextType own);
// Every table, then every type of text.
LoadSet AllParams();

}  // namespace LoadSets
}  // namespace Qel
