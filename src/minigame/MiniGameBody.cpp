/*
 * Gathers the four buttons into bit masks and drives the game with frame and physics steps. Button
 * events change `held` between steps; FixedStep lets the game read it first and then copies it to
 * `heldBefore`, so that a change counts as a trigger for one physics step.
 */
#include "minigame/MiniGameBody.h"

#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {
namespace {

const Registered<MiniGameBody> registered;

constexpr float ReloadSeconds = 2;

}  // namespace

void MiniGameBody::Fields(FieldVisitor& f) {
  f("displayRoot", displayRoot);
  f("buttons", buttons);
}

void MiniGameBody::OnCreate() {
  for (size_t i = 0; i < buttons.size(); ++i) {
    // The bit follows from the place in the array: the third button gives 1 << 2 = 4, which is A.
    buttons[i]->stateChanged.Add(
        this, [this, bit = 1u << i](Selectable::State state) { SetHeld(bit, state == Selectable::State::Pressed); });
  }
}

// However short a tap is, it counts for a physics step.
void MiniGameBody::SetHeld(uint32_t key, bool isHeld) {
  // A new press cancels a release that is still waiting.
  releasing &= ~key;
  if (isHeld) {
    held |= key;
  } else if (heldBefore & key) {
    held &= ~key;
  } else {
    releasing |= key;
  }
}

void MiniGameBody::OnEnable() {
  game = object->GetInChildren<MiniGameBase>();
  held = heldBefore = releasing = 0;
  if (!game) return;
  game->body = this;
  game->OnBodyEnabled();
}

void MiniGameBody::FrameStep() {
  if (game) game->OnFrame(Time::Delta());
}

void MiniGameBody::FixedStep() {
  if (game && IsKeyPress(MiniGame::Select | MiniGame::Start)) {
    ReloadCassette().EndWith(this).Ignore();
  } else if (game) {
    game->OnPhysicsStep(Time::Delta());
  }
  // The order matters: a short tap is first recorded as held and only then let go, so the next
  // step sees its release.
  heldBefore = held;
  held &= ~std::exchange(releasing, 0);
}

Task<> MiniGameBody::ReloadCassette() {
  if (std::exchange(isLoading, true)) co_return;
  // Clears the flag however the task ends, so that a later reload isn't blocked.
  const Finally loaded([this] { isLoading = false; });
  Destroy(game->object);
  co_await NextTime(ReloadSeconds);
  const auto cassette = BuiltinAssets::I()->LoadNow<Template>("MiniGame/GangConnection.prefab");
  game = Instantiate(cassette, displayRoot)->Get<MiniGameBase>();
  // OnEnable doesn't run for a reload, so the new game gets its body here.
  if (game) game->body = this;
}

}  // namespace Qel
