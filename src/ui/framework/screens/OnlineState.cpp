#include "ui/framework/screens/OnlineState.h"

#include "audio/SoundManager.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITipsWindow.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

void OnlineState::OnCreate() {
  HomeRequest::I()->DoReboot.Add(this, [this] {
    if (IsRunning()) GoBoot();
  });
}

void OnlineState::Begin(Task<> flow) { Supervise(flow.EndWith(this)).EndWith(this).Ignore(); }

Task<> OnlineState::Supervise(Task<> flow) {
  const Outcome<void> outcome = co_await Try(std::move(flow));
  if (outcome) co_return;
  // A flow is also cancelled when its screen is destroyed just before this state, which is not a failure.
  co_await NextFrame();
  const std::string reason = Log::Describe(outcome.failure);
  Log::Warning("{} has failed: {}", Class().name, reason);
  // Reboot even if the dialog can't be shown.
  co_await Try(HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::RETRY, reason));
  co_await Reboot();
}

Task<> OnlineState::Reboot() { return HomeRequest::I()->PrepareReboot(); }

void OnlineState::GoBoot() {
  // Cover the screen at once, because the screens are destroyed with this state.
  if (UITransitionFade* cover = Reach(UIManager::I(), &UIManager::uiTransitionFade)) cover->Begin({.time = 0});
  if (UITipsWindow* tips = Reach(UIManager::I(), &UIManager::uiTipsWindow)) tips->Close().Ignore();
  FadeOutMusic();
  SwitchTo(Destination::Boot);
}

void OnlineState::LoadEmptyScene() { Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Scenes/Empty.scene")); }

void OnlineState::FadeOutMusic() {
  constexpr float Seconds = 2;
  if (const Ref<SoundManager> sound = SoundManager::I()) sound->StopBgm(SoundManager::BgmSlot::Main1, Seconds);
}

}  // namespace Qel
