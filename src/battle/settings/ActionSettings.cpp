#include "battle/settings/ActionSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {

namespace {
const RegisteredSettings<ActionSettings> registered;
}

const ActionSettings::Action& ActionSettings::GetActionByState(PlayerStateId state) const {
  static const Action still;
  const auto found = std::ranges::find(actions, state, &Action::state);
  return found == actions.end() ? still : *found;
}

//FIELDS settings/ActionSettings.h

}  // namespace Qel
