#pragma once

#include "engine/ui/graphics/Text.h"
#include "home/lobby/HomeBadgeManager.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "tests/online/net/HomeTest.h"
#include "tests/ui/framework/ScreensTest.h"

namespace Qel {

// The fixture of the lobby's screens: the interface, and a player who is logged in on a local server.
class HomeScreenTest : public WithScreens<HomeTest> {
 protected:
  HomeScreenTest() {
    LogIn();
    account->LogIn(user);
    Await(ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/false));
  }

  // The next call of this kind gets this answer in place of the server's own.
  template <class Edit>
  void Answer(const std::string& call, Edit edit) {
    ::Home::Response answer;
    answer.mutable_header()->set_result(::enm::SUCCESS);
    edit(answer);
    server->Inject({.on = call, .action = Fault::Body{answer.SerializeAsString()}});
  }

  // Until a text on the screen contains this one; a script's `await` wants all of it.
  void AwaitText(const std::string& part) {
    RunUntil([&] {
      return std::ranges::any_of(FindObjectsOfType<Text>(), [&](const Ref<Text>& text) {
        return text->GetText().find(part) != std::string::npos;
      });
    });
  }

  template <class Edit>
  static void Receive(Edit edit) {
    ::Push push;
    edit(push);
    HomeWebSocket::I()->Push().Handle(push);
  }

  Ref<UserManager> account = SceneObject::Create("UserManager")->Add<UserManager>();
  Ref<UserData> data = SceneObject::Create("UserData")->Add<UserData>();
  Ref<TeamManager> team = SceneObject::Create("TeamManager")->Add<TeamManager>();
  Ref<HomeBadgeManager> badges = SceneObject::Create("HomeBadgeManager")->Add<HomeBadgeManager>();
};

}  // namespace Qel
