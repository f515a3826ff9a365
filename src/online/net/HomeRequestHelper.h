#pragma once

#include "engine/task/Task.h"
#include "online/masterdata/catalogs/IdMission.h"
#include "proto/Forward.h"

// Requests whose answer nobody needs. A failure still asks the player whether to retry.
namespace Qel::HomeRequestHelper {

Task<> Request(IdMission missionTargetType);
Task<> Request(::Home::UpdateWebSession_Req request);

}  // namespace Qel::HomeRequestHelper
