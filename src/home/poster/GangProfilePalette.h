#pragma once

#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/Component.h"

namespace Qel {

class GangProfilePaletteItem;

// What the player can choose from for one kind of the poster's decorations. It makes its items when it is first shown,
// so that its pictures load only then.
class GangProfilePalette final : public Component {
 public:
  struct Choice {
    int id;
    std::string picture;  // empty: its number
  };

  void Fields(FieldVisitor& f) override;

  void Setup(std::vector<Choice> newChoices) { choices = std::move(newChoices); }
  int Count() const { return int(choices.size()); }
  // Shows which one is chosen, where only one can be.
  void Mark(int id);

  Event<int> OnPress;  // with the id

 private:
  void OnStart() override;

  Ref<GangProfilePaletteItem> DefaultItem;
  std::vector<Choice> choices;
  std::vector<Ref<GangProfilePaletteItem>> items;  // in the order of the choices
  int marked = 0;
};

}  // namespace Qel
