#pragma once

#include "proto/Forward.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

class Button;
class FillableGraphic;
class SpriteImage;
class Text;

// What the home shows until it has its header: who the player is, and what they own.
// It follows the user's record by itself. The home's state owns it.
class LobbyDoor final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  // Once, before it is opened. The home's master data must be loaded.
  Task<> Prepare();

  Ref<Button> btnTransfer;
  Ref<Button> btnConfig;

 private:
  void ShowUser(const ::common::User& user) const;
  void ShowLevel(int32_t exp) const;
  void ShowConnection(bool isOnline) const;

  Ref<SpriteImage> imgIcon;
  Ref<Text> txtName;
  Ref<Text> txtLevel;
  Ref<FillableGraphic> imgExp;
  Ref<Text> txtRank;
  Ref<Text> txtDollar;
  Ref<Text> txtCredit;
  Ref<SceneObject> rootOffline;
};

}  // namespace Qel
