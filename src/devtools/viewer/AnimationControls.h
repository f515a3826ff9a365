#pragma once

#include "devtools/ToolPanel.h"

namespace Qel {

class Actor;
class ActorPlayer;

// The model viewer's Animation menu: four panels of controls, which drive the animator of the model that is shown.
class AnimationControls {
 public:
  enum class Form { Battle, Home, Enemy };

  void Build(const ToolPanel& menu);
  // Resets every control, and shows the panels for this form of model.
  void ResetAnimationUI(Form form);
  bool IsCrouching() const { return crouch->IsOn(); }

  Ref<Actor> actor;  // may be empty

 private:
  void BuildMovePanel(const ToolPanel& panel);
  void BuildDamagePanel(const ToolPanel& panel);
  void BuildPlayerOnlyPanel(const ToolPanel& panel);
  void BuildHomePanel(const ToolPanel& panel);

  void OnMove();
  void OnAim();
  void StandStill();
  void OnCrouch();
  void OnJump();
  void OnDash();
  void OnKnock(int32_t trigger);
  void OnHeld(const Toggle& toggle, std::initializer_list<Ref<Toggle>> rivals, int32_t trigger);
  void OnDie();

  void Set(int32_t parameter, float value) const;
  void Trigger(int32_t trigger) const;
  ActorPlayer* Gang() const;

  ToolPanel movePanel, damagePanel, playerOnlyPanel, homePanel;
  Ref<Slider> frontBack, leftRight, damageX, damageY;
  Ref<Toggle> aim, crouch, jump, dash, stun, die, rescue, steal;
  float weaponType = 0;
};

}  // namespace Qel
