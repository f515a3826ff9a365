#pragma once

#include "proto/common.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// Today's login bonus and the choice for tomorrow, as the popups and the present box show them.
::common::DailyLoginBonus DailyLoginBonusOf(Context& context, int64_t userId);

}  // namespace Qel::Serving
