#include "app/states/StateIntroduction.h"

#include "app/states/StateLogin.h"
#include "app/user/UserManager.h"
#include "home/net/HomeRequest.h"
#include "masterdata/MasterDataHelper.h"
#include "proto/home.pb.h"

namespace Qel {

void StateIntroduction::OnStart() { Begin(Run()); }

Task<> StateIntroduction::Run() {
  co_await MasterDataHelper::I()->LoadOnStartIntroduction();
  // There is no screen yet on which to ask for a name.
  ::Home::Register::Req request;
  request.set_name("Player");
  const auto response = co_await HomeRequest::I()->Send<::Home::Register>(std::move(request));
  co_await UserManager::I()->CreatedUser(response.Body().usercode(), response.Body().userid());
  SwitchTo<StateLogin>({.fromIntroduction = true});
}

}  // namespace Qel
