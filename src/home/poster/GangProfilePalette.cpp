/*
 * Shows a row of choices, one item for each, and reports the id of the one that is pressed. Setup
 * has to come before the start, when the items are made from the choices; Mark may come at either
 * time.
 */
#include "home/poster/GangProfilePalette.h"

#include <fmt/format.h>

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class GangProfilePaletteItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("picture", picture.image);
    f("number", number);
  }

  void Show(const GangProfilePalette::Choice& choice) {
    picture.Load(choice.picture);
    // A choice 7 without a picture reads "07"; id 0 stays blank.
    number->SetText(choice.picture.empty() && choice.id > 0 ? fmt::format("{:02}", choice.id) : "");
  }
  void Mark(bool isChosen) const {
    // Items without a toggle, for things that can be added repeatedly, ignore the mark.
    if (const Ref<ButtonToggle> toggle = object->Get<ButtonToggle>()) toggle->Toggle(isChosen);
  }

 private:
  PictureSlot picture;
  Ref<Text> number;
};

namespace {

const Registered<GangProfilePalette, GangProfilePaletteItem> registered;

}  // namespace

void GangProfilePalette::Fields(FieldVisitor& f) { f("DefaultItem", DefaultItem); }

void GangProfilePalette::OnStart() {
  for (const Choice& choice : choices) {
    const Ref<SceneObject> made = Instantiate(*DefaultItem->object, DefaultItem->object->Parent());
    made->SetActive(true);
    const Ref<GangProfilePaletteItem> item = made->Get<GangProfilePaletteItem>();
    item->Show(choice);
    // Applies a mark that was set before the items existed.
    item->Mark(choice.id == marked);
    made->Get<Button>()->onClick.Add(this, [this, id = choice.id] { OnPress(id); });
    items.push_back(item);
  }
}

void GangProfilePalette::Mark(int id) {
  marked = id;
  // Items and choices are matched by index, so the choices must not change once the items are
  // made.
  for (size_t i = 0; i < items.size(); ++i) items[i]->Mark(choices[i].id == id);
}

}  // namespace Qel
