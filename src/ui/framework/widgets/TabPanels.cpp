/*
 * Ties a row of toggles to a list of panels by index: a toggle's event leads to Select, which sets
 * the toggles and panels to match.
 */
#include "ui/framework/widgets/TabPanels.h"

#include "engine/fields/Fields.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

const Registered<TabPanels> registered;

}  // namespace

void TabPanels::Fields(FieldVisitor& f) {
  f("tabs", tabs);
  f("panels", panels);
}

void TabPanels::OnCreate() {
  for (int index = 0; index < std::ssize(tabs); ++index) {
    tabs[index]->OnToggle.Add(this, [this, index](bool) { Select(index); });
  }
  // With a panel at 0, this already raises onSelected(0) during creation.
  Select(selected);
}

void TabPanels::Select(int index) {
  if (index < 0 || index >= std::ssize(panels) || !panels[index]) return;
  selected = index;
  for (int i = 0; i < std::ssize(tabs); ++i) tabs[i]->Toggle(i == index);
  for (int i = 0; i < std::ssize(panels); ++i) {
    if (panels[i]) panels[i]->SetActive(i == index);
  }
  onSelected(index);
}

}  // namespace Qel
