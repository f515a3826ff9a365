/*
 * Fills in a form with a name field and a grid of icons copied from a template, and keeps the id
 * of the icon that was last switched on. Typing is checked one character at a time, while
 * CheckName judges the whole name and writes the corrected text back into the field. The icons'
 * pictures are loaded together before the first cell is made.
 */
#include "home/account/ProfileForm.h"

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/widgets/UISpriteManager.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

const Registered<ProfileForm> registered;

}  // namespace

void ProfileForm::Fields(FieldVisitor& f) {
  f("iptName", iptName);
  f("txtComplaint", txtComplaint);
  f("templateIcon", templateIcon);
  f("imgChosenIcon", imgChosenIcon);
}

void ProfileForm::OnCreate() {
  // A null character is returned in place of one that isn't allowed. The complaint then stays
  // until the text next changes.
  iptName->onValidateInput = [this](std::string_view, size_t, char32_t added) {
    if (WordCheck::IsAllowedChar(added, /*allowsLineFeed=*/false)) return added;
    txtComplaint->SetText(TextOf(TextUICommon::ACCOUNT_NAME_INPUT_UNKNOWN_LETTER));
    return U'\0';
  };
  iptName->onValueChanged.Add(this, [this] { txtComplaint->SetText(""); });
}

Task<> ProfileForm::ShowIcons(std::vector<int32_t> ids, int32_t chosen) {
  std::vector<Task<AssetRef<Sprite>>> loads;
  for (const int32_t id : ids) loads.push_back(UISpriteManager::LoadAccountIconSprite(id));
  // The pictures come in the order of the ids, so one index serves both lists below.
  const std::vector<AssetRef<Sprite>> pictures = co_await All(std::move(loads));
  for (size_t i = 0; i < ids.size(); ++i) AddIcon(ids[i], pictures[i])->SetIsOn(ids[i] == chosen);
}

Ref<Toggle> ProfileForm::AddIcon(int32_t id, AssetRef<Sprite> picture) {
  const Ref<SceneObject> cell = Instantiate(*templateIcon->object, templateIcon->object->Parent());
  cell->name = fmt::format("Icon{}", id);
  // The copy is switched on by itself, so the template can stay hidden.
  cell->SetActive(true);
  cell->FindDeepChild("Face")->Get<SpriteImage>()->SetSprite(picture);
  const Ref<Toggle> toggle = cell->Get<Toggle>();
  toggle->onValueChanged.Add(this, [this, id, picture](bool on) {
    // The toggle that goes off reports too, and must not touch the choice.
    if (!on) return;
    chosenIconId = id;
    imgChosenIcon->SetSprite(picture);
  });
  return toggle;
}

std::string ProfileForm::CheckName() const {
  std::string name = iptName->GetText();
  // CheckWord edits `name` in place, so the field gets the corrected text even if the name is
  // refused.
  const bool isAllowed = NgWordCatalog::I()->CheckWord(name, /*isCheckInvalidChar=*/true);
  iptName->SetText(name);
  if (isAllowed) return {};
  // A name of which nothing is left counts as too short, even if it held only forbidden words.
  return TextOf(name.empty() ? TextUICommon::ACCOUNT_NAME_INPUT_CHARS_LENGTH_SHORT
                             : TextUICommon::ACCOUNT_NAME_INPUT_INCLUDE_IGNORE_WORDS);
}

}  // namespace Qel
