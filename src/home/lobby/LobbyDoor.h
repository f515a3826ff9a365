#pragma once

#include <map>
#include <string>

#include "engine/object/Event.h"
#include "proto/Forward.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

class Button;
class FillableGraphic;
class SpriteImage;
class Text;
struct ParsedData;

// What the home shows until there is a lobby: who the player is, what they own, and the invitations that have come.
// It follows the user's record by itself. The home's state owns it.
class LobbyDoor final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  // Once, before it is opened. The home's master data must be loaded.
  Task<> Prepare();
  // Below those that came before. A link that is no sound invitation is let be.
  void ShowInvitation(const ParsedData& link) const;

  Ref<Button> btnBattle;
  Ref<Button> btnStages;
  Ref<Button> btnTrial;
  Event<> onReplayTutorial;  // from the settings screen

 private:
  void ShowUser(const ::common::User& user) const;
  void ShowLevel(int32_t exp) const;
  void ShowConnection(bool isOnline) const;
  void InviteToFirstBattle();
  Task<> IssueTransferCode();
  Task<> OpenSettings();

  Ref<SpriteImage> imgIcon;
  Ref<Text> txtName;
  Ref<Text> txtLevel;
  Ref<FillableGraphic> imgExp;
  Ref<Text> txtRank;
  Ref<Text> txtDollar;
  Ref<Text> txtCredit;
  Ref<Text> txtGang;
  Ref<Text> txtGangTeam;
  Ref<Text> txtGangDescription;
  Ref<SceneObject> rootOffline;
  Ref<SceneObject> rootFirstBattle;  // shown until the player first goes into battle from here
  Ref<Button> btnTransfer;
  Ref<Button> btnConfig;
  Ref<SceneObject> templateInvitation;                                 // its parent is the list
  std::map<std::string, std::string, std::less<>> invitationCaptions;  // keys of TextUICommon, by the link's type
};

}  // namespace Qel
