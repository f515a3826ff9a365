/*
 * Sends two calls through HomeRequest's queue and drops their answers, so a caller that awaits
 * them learns only that they have ended.
 */
#include "online/net/HomeRequestHelper.h"

#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"

namespace Qel::HomeRequestHelper {

Task<> Request(IdMission missionTargetType) {
  ::Home::DoMissionAction::Req request;
  request.set_missiontargettype(static_cast<int>(missionTargetType));
  // After the player cancels a failed call, this ends normally unless throwException is set.
  co_await HomeRequest::I()->Send<::Home::DoMissionAction>(HomeRequestOption::Cancellation(), std::move(request));
}

Task<> Request(::Home::UpdateWebSession::Req request) {
  co_await HomeRequest::I()->Send<::Home::UpdateWebSession>(HomeRequestOption::CancellationInBackground(),
                                                            std::move(request));
}

}  // namespace Qel::HomeRequestHelper
