/*
 * Checks the phone's banner by handing pushes straight to the socket's push handler, with no
 * server involved. The presenter runs from the fixture on, and the banner then shows the news one
 * after the other.
 */
#include "engine/ui/graphics/Text.h"
#include "proto/home_push.pb.h"
#include "tests/online/net/HomeTest.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

using Remote = ::Notification::Remote;

class NotificationBannerTest : public WithScreens<HomeTest> {
 protected:
  NotificationBannerTest() {
    LogIn();
    Await(Await(UIManagerExtension::Register<Presenter>(System, HomeUI::HOME_MENU_NOTICE, nullptr))->Run());
  }

  static void Notify(Remote::Type type, const std::string& title) {
    ::Push push;
    push.mutable_notification()->mutable_remote()->set_type(type);
    push.mutable_notification()->mutable_remote()->set_title(title);
    HomeWebSocket::I()->Push().Handle(push);
  }
};

TEST_F(NotificationBannerTest, NewsOfOthersAreShownInTurnWhileThePhoneIsOpen) {
  // Neither this one, sent before the phone is open, nor the one of type NONE takes a turn: the
  // reply's title is up first, and the invitation waits until it is gone. The tags stay in the
  // title as plain characters of GetText.
  Notify(Remote::TWEET_NEW, "before");
  DialogHelper::SetSmartphoneMode(true);
  Notify(Remote::NONE, "nothing");
  Notify(Remote::TWEET_REPLY, "<b>reply</b>");
  Notify(Remote::TEAM_INVITATION, "invitation");
  EXPECT_EQ(manager->object->FindDeepChild("Banner")->FindDeepChild("Title")->Get<Text>()->GetText(), "<b>reply</b>");
  Play(R"(await "<b>reply</b>"; gone "<b>reply</b>"; await "invitation"; gone "invitation"; wait 0.5)");
  EXPECT_FALSE(manager->object->FindDeepChild("Banner")->IsActive());
}

}  // namespace
}  // namespace Qel
