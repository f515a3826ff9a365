/*
 * Runs the editor of the battle chat's slots from opening to saving. Show adds the view and awaits
 * Run, which loads the tables and the stored list, shows the default slot and then checks
 * isCloseRequested frame by frame. A slot's toggle rebuilds the rows through ShowSlot, and a row's
 * toggle writes into choices, the map that holds the edits until the end. Save merges that map
 * into the stored list once the view takes no more input.
 */
#include "ui/settings/UIConfigChat.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/scroll/ScrollView.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserData.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/Captions.h"

namespace Qel {
namespace {

const Registered<UIConfigChat> registered;

}  // namespace

Task<> UIConfigChat::Show(UIOwner owner) {
  const auto editor =
      co_await UIManager::I()->AddAsync<UIConfigChat>(UI::Canvas::Modal, "UI/Common/UIConfigChat", owner);
  // Removes the view however this coroutine ends, also when Load throws. By then the manager or
  // the view may itself be gone, hence both checks.
  const Finally release([editor] {
    if (UIManager::I() && editor) UIManager::I()->RemoveByInstance(editor->object);
  });
  editor->canvas = UI::Canvas::Modal;
  co_await editor->Run().EndWith(editor.Get());
}

void UIConfigChat::ChatCategoryConfig::Fields(FieldVisitor& f) {
  f("toggle", toggle);
  f("isEmotion", isEmotion);
  f("phraseType", phraseType);
  f("name", name);
}

void UIConfigChat::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("chatCategoryConfigs", chatCategoryConfigs);
  f("chatItemPrefab", chatItemPrefab);
  f("listView", listView);
  f("categoryNameText", categoryNameText);
  f("closeButton", closeButton);
  f("defaultCategoryIdx", defaultCategoryIdx);
}

Task<> UIConfigChat::Run() {
  // Must come first: ShowSlot reads the catalogs and choices. If it throws, no listener has been
  // added and the view hasn't opened.
  co_await Load();
  for (int32_t slot = 0; slot < std::ssize(chatCategoryConfigs); ++slot) {
    chatCategoryConfigs[slot].toggle->OnToggleOn.Add(this, [this, slot] { ShowSlot(slot); });
  }
  chatCategoryConfigs.at(defaultCategoryIdx).toggle->ToggleOn();
  // Called directly, so the first rows don't depend on whether ToggleOn raises its event.
  ShowSlot(defaultCategoryIdx);
  closeButton->onClick.Add(this, &UIConfigChat::OnPressBackKey);
  UIManager::I()->RegisterBackKeyHandler(this);

  co_await Open();
  while (!isCloseRequested) co_await NextFrame();
  // Keeps the player from changing choices while the list is being sent.
  SetInteractable(false);
  co_await Save();
  co_await Close();
}

Task<> UIConfigChat::Load() {
  LoadSet tables{BattleChatCatalog::I(), BattleEmotionCatalog::I(), Texts(TextType::TextChat)};
  co_await MasterDataHelper::I()->Load(std::move(tables), {.showUi = true, .throws = true});
  // Without the stored list there is nothing to edit, so opening is given up by the exception,
  // which passes through Run and Show to the caller.
  if (!co_await UserData::I()->LoadBattleChat(/*forceReload=*/false)) throw OpenViewCancelledException();
  const std::vector<::common::BattleChat> stored = UserData::I()->GetBattleChatList().value();
  // If two entries share an index, the later one wins.
  for (const ::common::BattleChat& entry : stored) choices[entry.index()] = entry.id();
}

// Starts from a copy of the stored list, so entries without a choice here stay in it. For example,
// with slots 0 and 2 stored and a phrase newly chosen for slot 1, entries 0 and 2 are updated, 1
// is appended, and the sort puts it between them.
Task<> UIConfigChat::Save() {
  std::vector<::common::BattleChat> list = UserData::I()->GetBattleChatList().value();
  for (const auto& [slot, choice] : choices) {
    auto entry = std::ranges::find(list, slot, &::common::BattleChat::index);
    if (entry == list.end()) {
      // Adding to the vector may move its storage, so entry has to be taken anew from emplace.
      entry = list.emplace(entry);
      // Only a slot without a stored entry gets here. Its choice came from a row that ShowSlot
      // made, so the index is within chatCategoryConfigs.
      entry->set_type(chatCategoryConfigs.at(slot).isEmotion ? ::common::BattleChat::EMOTION
                                                             : ::common::BattleChat::MESSAGE);
      entry->set_index(slot);
    }
    entry->set_id(choice);
  }
  // The server refuses the whole list for a choice that is gone from the tables.
  std::erase_if(list, [](const ::common::BattleChat& entry) {
    return entry.type() == ::common::BattleChat::EMOTION ? !BattleEmotionCatalog::I()->FindById(entry.id())
                                                         : !BattleChatCatalog::I()->FindById(entry.id());
  });
  std::ranges::stable_sort(list, {}, &::common::BattleChat::index);
  co_await UserData::I()->SaveBattleChat(std::move(list));
}

void UIConfigChat::OnDisable() {
  // The view may be disabled after the manager is gone.
  if (UIManager::I()) UIManager::I()->UnregisterBackKeyHandler(this);
}

void UIConfigChat::ShowSlot(int32_t slotIndex) {
  const ChatCategoryConfig& slot = chatCategoryConfigs[slotIndex];
  categoryNameText->SetText(TextOf(TextType::TextUICommon, KeyHash(slot.name)));
  // Takes the old rows out of the member before destroying them, so listViewItemList never holds a
  // destroyed row when AddRow fills it again.
  for (const Ref<SceneObject>& row : std::exchange(listViewItemList, {})) DestroyNow(row);
  if (slot.isEmotion) {
    for (const auto* emote : BattleEmotionCatalog::I()->List())
      AddRow(slotIndex, emote->type(), BattleEmotionExt::Name(*emote));
  } else {
    for (const auto* phrase : BattleChatCatalog::I()->List()) {
      // A phrase slot offers only its own type, whereas an emote slot offers the whole table.
      if (phrase->type() == slot.phraseType) AddRow(slotIndex, phrase->id(), BattleChatExt::Message(*phrase));
    }
  }
  // Undoes the scrolling of the slot shown before, so the new rows start from the top.
  listView->Content().SetAnchoredPosition({});
}

void UIConfigChat::AddRow(int32_t slotIndex, int32_t choiceId, const std::string& caption) {
  const Ref<SceneObject> row = listViewItemList.emplace_back(Instantiate(*chatItemPrefab, chatItemPrefab->Parent()));
  row->SetActive(true);
  ButtonToggle& toggle = *row->Get<ButtonToggle>();
  CaptionOf(toggle).SetText(caption);
  // contains is asked first because operator[] would insert 0 for a slot without a choice, and
  // Save would then store it. The state is set before the listener is added, so showing a row
  // never counts as choosing it.
  toggle.Toggle(choices.contains(slotIndex) && choices[slotIndex] == choiceId);
  toggle.OnToggleOn.Add(this, [this, slotIndex, choiceId] { choices[slotIndex] = choiceId; });
}

}  // namespace Qel
