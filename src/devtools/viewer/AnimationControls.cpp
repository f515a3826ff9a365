/*
 * Turns buttons, sliders and toggles into animator parameters of the shown model. The handlers go
 * through Set and Trigger, which do nothing while `actor` is empty, so the panels can outlive a
 * model. Toggles for states that exclude each other switch their rivals off with notification, so
 * the rivals' handlers run inside the handler of the new state, and its own trigger has to be set
 * after that. Build must run before the other public methods, because they use the controls it
 * makes.
 */
#include "devtools/viewer/AnimationControls.h"

#include <fmt/format.h>

#include "actor/ActorEnemy.h"
#include "actor/ActorPlayer.h"

namespace Qel {
namespace {

constexpr float WalkSpeed = 4;  // metres a second, at the end of a slider
constexpr float DashFrontFactor = 1.75f;
constexpr float DashSideFactor = 1.5f;
constexpr int ReactionCount = 4;

// SetIsOn notifies, unlike SetIsOnWithoutNotify, so a toggle that goes off here runs its own
// handler and undoes its state.
void SwitchOff(std::initializer_list<Ref<Toggle>> toggles) {
  for (const Ref<Toggle>& toggle : toggles) toggle->SetIsOn(false);
}

// A panel whose heading folds it away; those below it move up. Returns the part that folds.
ToolPanel AddFolding(const ToolPanel& menu, std::string title, ToolPanel& whole) {
  // `whole` holds the heading as well, so ResetAnimationUI can hide the panel altogether, while
  // the heading's button folds just the body.
  whole = menu.Column(title + " panel");
  const ToolPanel heading = whole.Row();
  const ToolPanel body = whole.Column("Body");
  heading.AddButton("- " + title + " -", [body] { body.object->SetActive(!body.object->IsActiveSelf()); });
  return body;
}

void AddResetButton(const Ref<Slider>& slider) {
  ToolPanel(slider->object->Parent()).AddButton("0", [slider] { slider->SetValue(0); });
}

}  // namespace

void AnimationControls::Build(const ToolPanel& menu) {
  BuildMovePanel(AddFolding(menu, "Move", movePanel));
  BuildDamagePanel(AddFolding(menu, "Damage", damagePanel));
  BuildPlayerOnlyPanel(AddFolding(menu, "Player", playerOnlyPanel));
  BuildHomePanel(AddFolding(menu, "Home", homePanel));
  for (const Ref<Slider>& slider : {frontBack, leftRight, damageX, damageY}) AddResetButton(slider);
}

// Nothing is notified here, so the reset sends no parameters to an animator. A battle model gets
// the move, damage and player panels, an enemy the first two, and a home model just the home
// panel.
void AnimationControls::ResetAnimationUI(Form form) {
  for (const Ref<Slider>& slider : {frontBack, leftRight, damageX, damageY}) slider->SetValueWithoutNotify(0);
  for (const Ref<Toggle>& toggle : {aim, crouch, jump, dash, stun, die, rescue, steal})
    toggle->SetIsOnWithoutNotify(false);
  movePanel.object->SetActive(form != Form::Home);
  damagePanel.object->SetActive(form != Form::Home);
  playerOnlyPanel.object->SetActive(form == Form::Battle);
  homePanel.object->SetActive(form == Form::Home);
}

void AnimationControls::BuildMovePanel(const ToolPanel& panel) {
  frontBack = panel.AddSlider("Front", -WalkSpeed, WalkSpeed, [this] { OnMove(); });
  leftRight = panel.AddSlider("Side", -WalkSpeed, WalkSpeed, [this] { OnMove(); });
  const ToolPanel states = panel.Row();
  aim = states.AddToggle("Aim", [this] { OnAim(); });
  crouch = states.AddToggle("Crouch", [this] { OnCrouch(); });
  jump = states.AddToggle("Jump", [this] { OnJump(); });
  dash = states.AddToggle("Dash", [this] { OnDash(); });
  const ToolPanel weapon = panel.Row();
  weapon.AddButton("Fire", [this] {
    // Runs OnAim if aiming was off, and that sets the aim trigger, so the fire trigger must come
    // after it.
    aim->SetIsOn(true);
    Set(Actor::hash_bool_attack, true);
    Trigger(Actor::hash_trg_fire);
  });
  weapon.AddButton("Reload", [this] {
    // OnAim must not run here, as it would trigger idle and stop the movement. The aiming flag is
    // therefore cleared by hand.
    aim->SetIsOnWithoutNotify(false);
    Set(Actor::hash_bool_aiming, false);
    Trigger(Actor::hash_trg_state_reload);
  });
  // 1 - 0 is 1 and 1 - 1 is 0, so each press changes to the other of two values.
  weapon.AddButton("Weapon", [this] { Set(Actor::hash_blend_weapon_type, weaponType = 1 - weaponType); });
  weapon.AddButton("Dodge", [this] { Trigger(Actor::hash_trg_state_dodge); });
}

void AnimationControls::BuildDamagePanel(const ToolPanel& panel) {
  damageX = panel.AddSlider("Hit X", -1, 1, {});
  damageY = panel.AddSlider("Hit Y", -1, 1, {});
  const ToolPanel row = panel.Row();
  row.AddButton("Flinch", [this] {
    Set(Actor::hash_blend_damage_direction_x, damageX->Value());
    Set(Actor::hash_blend_damage_direction_y, damageY->Value());
    Trigger(Actor::hash_trg_damage);
  });
  row.AddButton("Knockback", [this] { OnKnock(Actor::hash_trg_state_knockback); });
  row.AddButton("Knockdown", [this] { OnKnock(Actor::hash_trg_state_knockdown); });
  stun = row.AddToggle("Stun", [this] { OnHeld(*stun, {aim, die}, Actor::hash_trg_state_stun); });
  die = row.AddToggle("Die", [this] { OnDie(); });
}

void AnimationControls::BuildPlayerOnlyPanel(const ToolPanel& panel) {
  const ToolPanel row = panel.Row();
  row.AddButton("Melee", [this] { Trigger(Actor::hash_trg_state_melee_attack); });
  row.AddButton("Action", [this] { Trigger(Actor::hash_trg_state_gang_action); });
  row.AddButton("Special", [this] { Trigger(Actor::hash_trg_state_special_skill); });
  rescue = row.AddToggle("Rescue", [this] { OnHeld(*rescue, {steal}, Actor::hash_trg_state_rescue); });
  steal = row.AddToggle("Steal", [this] { OnHeld(*steal, {rescue}, Actor::hash_trg_state_steal); });
}

void AnimationControls::BuildHomePanel(const ToolPanel& panel) {
  const auto add = [this](const ToolPanel& row, std::string caption, std::function<void(ActorPlayer&)> act) {
    row.AddButton(std::move(caption), [this, act] {
      // The actor is looked up at each press, since it can change after the menu is built. Gang()
      // is null when there is none or it is not an ActorPlayer.
      if (Gang()) act(*Gang());
    });
  };
  const ToolPanel idles = panel.Row();
  add(idles, "Left", &ActorPlayer::IdleLeft);
  add(idles, "Centre", &ActorPlayer::IdleCenter);
  add(idles, "Right", &ActorPlayer::IdleRight);
  const ToolPanel reactions = panel.Row();
  for (int index = 0; index < ReactionCount; ++index) {
    add(reactions, fmt::format("Reaction {}", index + 1), [index](ActorPlayer& gang) { gang.TouchReaction(index); });
  }
}

// Flags, numbers and triggers all travel as floats, true as 1.
void AnimationControls::Set(int32_t parameter, float value) const {
  if (actor) actor->SetFloat(parameter, value);
}

// Switching one toggle on switches another off, and each sets one of these two triggers. The last one must win.
void AnimationControls::Trigger(int32_t trigger) const {
  // If Crouch is on and Aim is pressed, OnAim switches Crouch off, OnCrouch sets the idle trigger,
  // and OnAim's own call then clears it here and sets the aim trigger.
  Set(Actor::hash_trg_state_idle, 0);
  Set(Actor::hash_trg_state_landing, 0);
  Set(trigger, 1);
}

ActorPlayer* AnimationControls::Gang() const { return dynamic_cast<ActorPlayer*>(actor.Get()); }

// With both sliders at 4 and dash on, front becomes 4 * 1.75 = 7 and side 4 * 1.5 = 6. The speed
// takes the sliders' own values without their signs and without the dash factors, 4 + 4 = 8.
void AnimationControls::OnMove() {
  Set(Actor::hash_blend_move_front, frontBack->Value() * (dash->IsOn() ? DashFrontFactor : 1));
  Set(Actor::hash_blend_move_side, leftRight->Value() * (dash->IsOn() ? DashSideFactor : 1));
  Set(Actor::hash_blend_move_speed, std::abs(frontBack->Value()) + std::abs(leftRight->Value()));
}

void AnimationControls::OnAim() {
  const bool on = aim->IsOn();
  if (on) {
    SwitchOff({crouch, jump, dash});
  } else {
    StandStill();
    Set(Actor::hash_bool_attack, false);
  }
  Set(Actor::hash_bool_aiming, on);
  Set(Actor::hash_int_lower_blend_type,
      static_cast<int>(on ? Actor::LowerBodyBlendType::Aim : Actor::LowerBodyBlendType::IdleOrWalk));
  Trigger(on ? Actor::hash_trg_state_aim : Actor::hash_trg_state_idle);
}

// SetValue notifies, so OnMove runs and sends the zeros to the animator.
void AnimationControls::StandStill() {
  frontBack->SetValue(0);
  leftRight->SetValue(0);
}

void AnimationControls::OnCrouch() {
  if (crouch->IsOn()) {
    SwitchOff({aim, jump, dash});
    StandStill();
  }
  // Idle is triggered both ways; the flag below tells crouching from standing.
  Trigger(Actor::hash_trg_state_idle);
  Set(Actor::hash_bool_crouch, crouch->IsOn());
}

void AnimationControls::OnJump() {
  if (jump->IsOn()) {
    SwitchOff({aim, crouch, dash});
    StandStill();
  }
  Trigger(jump->IsOn() ? Actor::hash_trg_state_jump : Actor::hash_trg_state_landing);
}

void AnimationControls::OnDash() {
  if (dash->IsOn()) SwitchOff({aim, crouch, jump});
  Trigger(dash->IsOn() ? Actor::hash_trg_state_dash : Actor::hash_trg_state_idle);
  // The slider is set quietly and OnMove called by hand, so the changed dash factor is sent even
  // if the slider already stood at this value.
  frontBack->SetValueWithoutNotify(dash->IsOn() ? WalkSpeed : 0);
  OnMove();
}

void AnimationControls::OnKnock(int32_t trigger) {
  Set(Actor::hash_int_damage_direction_type, static_cast<int>(Actor::DamageDirectionOf(damageY->Value())));
  Trigger(trigger);
}

void AnimationControls::OnHeld(const Toggle& toggle, std::initializer_list<Ref<Toggle>> rivals, int32_t trigger) {
  if (toggle.IsOn()) SwitchOff(rivals);
  Trigger(toggle.IsOn() ? trigger : Actor::hash_trg_state_idle);
}

void AnimationControls::OnDie() {
  OnHeld(*die, {aim, stun}, Actor::hash_trg_state_dead);
  // Stun can also switch Die off, which comes through here and ends the ragdoll.
  if (auto* enemy = dynamic_cast<ActorEnemy*>(actor.Get())) enemy->SetRagdoll(die->IsOn());
}

}  // namespace Qel
