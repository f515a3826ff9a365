#pragma once

#include <optional>
#include <string>

#include "proto/Forward.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// Where news and banners lead: to a screen of the game, or to a page. Without either they lead nowhere.
struct Transition {
  explicit operator bool() const { return screen || !url.empty(); }

  std::optional<HomeUI> screen;
  std::string url;
  bool opensBrowser = false;
};

// News that name a screen open it whatever their type. A banner's type decides.
Transition TransitionOf(const ::Home::GetInformation_News& news);
Transition TransitionOf(const ::Home::GetInformation_RotationBanner& banner);

// Ends when the player has come back from there.
Task<> Follow(Transition transition, UIOwner owner);

}  // namespace Qel
