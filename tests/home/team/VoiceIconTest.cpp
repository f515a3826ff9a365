/*
 * Shows the voice icon of a team mate in two places, the kit's icon and the ring on the battle
 * map, and compares which pictures are switched on. A voice service that does nothing is installed
 * before the voice manager is set up, and the tests then raise its events by hand. The events
 * reach the icons through the manager, which also passes on the setting that mutes the team.
 */
#include "assets/Resources.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Template.h"
#include "online/team/VoiceChatManager.h"
#include "shell/settings/Config.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/widgets/VoiceIconControl.h"

namespace Qel {
namespace {

constexpr int64_t Mate = 2'000'001;

// The test says who is there and who speaks.
struct SilentService final : IVoiceService {
  Task<> Login(int64_t, std::string, std::string) override { return {}; }
  Task<> JoinChannel(std::string, std::string) override { return {}; }
  void Logout() override {}
  void MuteMicrophone(bool) override {}
  void MuteOthers(bool) override {}
  void SetVolumes(int, int) override {}
};

class VoiceIconTest : public HomeScreenTest {
 protected:
  // The service has to be in place before the voice manager's Setup, and both setups are finished
  // before an icon is made.
  VoiceIconTest() {
    Platform::I()->voice = MakeOwn<SilentService>();
    Await(team->Setup());
    Await(voices->Setup());
  }

  Ref<VoiceIconControl> Show(const char* path, int64_t userId) {
    const Ref<SceneObject> pictures = Instantiate(Await(Resources::LoadAsync<Template>(path)));
    // Inactive objects are searched too, because an icon may be hidden at the start.
    const Ref<VoiceIconControl> icon = pictures->GetInChildren<VoiceIconControl>(Inactive::Include);
    icon->Initialize(userId);
    return icon;
  }
  // The pictures that show.
  static std::string Pictures(const Ref<VoiceIconControl>& icon) {
    // The names are joined without a separator in the order of the children; an empty string means
    // that no picture shows.
    std::string names;
    for (const SceneObject& picture : icon->object->Children()) {
      if (picture.IsActiveSelf()) names += picture.name;
    }
    return names;
  }

  Ref<VoiceChatManager> voices = SceneObject::Create("VoiceChatManager")->Add<VoiceChatManager>();
};

TEST_F(VoiceIconTest, OnlyTheMapsRingShowsThatAMutedMateSpeaks) {
  const Ref<VoiceIconControl> icon = Show("UI/Kit/VoiceIcon", Mate), nobody = Show("UI/Kit/VoiceIcon", 0);
  const Ref<VoiceIconControl> ring = Show("UI/Battle/Match/MapIcons", Mate);
  EXPECT_EQ(Pictures(icon) + Pictures(ring), "");

  IVoiceService& service = *Platform::I()->voice;
  service.participantAdded(Mate);
  // Two controls yield a single "Quiet", so only one of them has a picture for a mate who is
  // present but silent. When he speaks, both show one and the word comes twice.
  EXPECT_EQ(Pictures(icon) + Pictures(ring), "Quiet");
  service.speechDetected(Mate, true);
  EXPECT_EQ(Pictures(icon) + Pictures(ring), "SpeakingSpeaking");

  Config config;
  config.voiceChat.isMuteTeamMembers = true;
  voices->OnConfigChanged(config);
  // He is still speaking at this point. Muting replaces the picture on the icon at once, while the
  // ring goes on telling who speaks.
  EXPECT_EQ(Pictures(icon), "Muted");
  EXPECT_EQ(Pictures(ring), "Speaking");
  service.speechDetected(Mate, false);
  EXPECT_EQ(Pictures(icon) + Pictures(ring), "Muted");
  // User 0 stands for an empty place, which has to stay blank through all of the events above.
  EXPECT_EQ(Pictures(nobody), "");
}

}  // namespace
}  // namespace Qel
