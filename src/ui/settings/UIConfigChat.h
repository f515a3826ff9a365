#pragma once

#include <map>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

class Button;
class ButtonToggle;
class ScrollView;
class Text;

// Lets the player choose the phrase or the emote in each slot of the battle's chat.
class UIConfigChat final : public BaseView, public IBackKeyHandler {
 public:
  // Opens the editor above the owner, and ends when it has closed and has sent the choice to the server.
  static Task<> Show(UIOwner owner);

  void Fields(FieldVisitor& f) override;
  void OnPressBackKey() override { isCloseRequested = true; }

 private:
  // One slot. Its place in the list is its index on the server.
  struct ChatCategoryConfig {
    void Fields(FieldVisitor& f);

    Ref<ButtonToggle> toggle;
    bool isEmotion = false;
    int32_t phraseType = 0;  // which rows of the phrase table it offers
    std::string name;        // a key of TextUICommon
  };

  Task<> Run();
  Task<> Load();
  Task<> Save();
  void OnDisable() override;
  void ShowSlot(int32_t slotIndex);
  void AddRow(int32_t slotIndex, int32_t choiceId, const std::string& caption);

  std::vector<ChatCategoryConfig> chatCategoryConfigs;
  Ref<SceneObject> chatItemPrefab;
  Ref<ScrollView> listView;
  Ref<Text> categoryNameText;
  Ref<Button> closeButton;
  int32_t defaultCategoryIdx = 0;

  std::map<int32_t, int32_t> choices;  // a phrase's id or an emote's type, by slot
  std::vector<Ref<SceneObject>> listViewItemList;
  bool isCloseRequested = false;
};

}  // namespace Qel
