#include "devtools/debug/ReadOuts.h"

#include <ctime>
#include <fstream>

#include <unistd.h>

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "devtools/debug/SystemInfoUtility.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/base/EnumName.h"
#include "engine/display/Display.h"
#include "engine/frame/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/platform/Platform.h"
#include "engine/render/Camera.h"
#include "engine/text/RichText.h"
#include "proto/tables/BulletData.pb.h"
#include "shell/settings/AccountManager.h"

namespace Qel::UIDebugShow {
namespace {

constexpr double MeasuringSeconds = 0.5;

std::string Form(const Vec3& vector) { return fmt::format("({:.1f}, {:.1f}, {:.1f})", vector.x, vector.y, vector.z); }

// Greys what has no effect now.
std::string GreyUnless(bool isActive, std::string line) {
  return isActive ? line : fmt::format("<color=#888888>{}</color>", line);
}

double CpuTimeOfThisThread() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// In megabytes; 0 if the system doesn't tell.
int64_t UsedMemory() {
  int64_t allPages = 0;
  int64_t residentPages = 0;
  std::ifstream("/proc/self/statm") >> allPages >> residentPages;
  return residentPages * sysconf(_SC_PAGESIZE) >> 20;
}

std::string AttributesOf(const PlayerShared& player) {
  const PlayerFlags& flag = player.flag;
  std::string marks;
  if (flag.isInvincible.Value()) marks += "|In";
  if (flag.isExit.Value()) marks += "|BX";
  if (flag.isAttack.Value()) marks += "|At";
  if (player.motion.isFlying.Value()) marks += "|Fl";
  if (flag.isCanAttack.Value()) marks += "|AP";
  return marks;
}

std::string LineOf(const Battle::Card& card, const PlayerShared& owner) {
  return GreyUnless(card.state.Value() == CardState::InUse,
                    fmt::format("[Id{}] Lv{} P{} S{} D{}", card.data ? card.data->id() : 0, card.cardLevel,
                                owner.GetObjectId(), card.slotIndex, card.data ? card.data->durationtime() : 0));
}

std::string LineOf(const Battle::StatusEffect& effect) {
  std::string params;
  for (size_t i = 0; i < Battle::StatusEffect::MaxParams; ++i) params += fmt::format(" {:.1f}", effect.Param(i));
  return GreyUnless(effect.enable,
                    fmt::format("[{}] P{} S{} {} {:.1f}{}", effect.createId, effect.ownerId, effect.slotIndex,
                                static_cast<int>(effect.type), effect.duration - effect.timeCount, params));
}

}  // namespace

float RegulateAngle(float angle) {
  if (std::abs(angle) < 0.001f) return 0;
  return angle > 180 ? angle - 360 : angle;
}

std::string AutoAim() {
  const Ref<StateBattle> battle = StateBattle::Running();
  const Ref<CockpitBattle> cockpit = battle ? battle->cockpit.As<CockpitBattle>() : nullptr;
  const std::optional<AimView> view = cockpit && cockpit->uiBattleHud ? cockpit->uiBattleHud->View() : std::nullopt;
  if (!view) return {};
  const Ref<AimTarget>& target = cockpit->autoAimTarget;
  const bool isPrimary = cockpit->uiBattleHud->GetAutoAim().IsHoldingPrimary();
  const std::string name = target ? RichText::Escape(target->object->name) : "None";
  const Vec3 from = view->camera.object->Position();
  const Vec3 point = target ? target->GetShownAimTargetPosition() : from;
  return fmt::format(
      "[AutoAim]\nPrimary Target: {}\nCurrent Target: {}\nUI Distance: {:.2f}\nWorld Distance (Camera): {:.2f}\n"
      "World Distance (Player): {:.2f}\nWorld Direction: {}\nInterpolation: {:.2f}\nFinal Interpolation: {:.2f}",
      isPrimary ? name : "None", name, target ? glm::length(view->OffsetOf(point)) : 0, glm::distance(from, point),
      target ? view->DistanceTo(*target) : 0, Form(Normalized(point - from)), cockpit->autoAimInterpolation,
      cockpit->finalLookPointRotationInterpolation);
}

std::string Control() {
  const Ref<SceneObject> lookPoint = Reach(StateBattle::Running(), &StateBattle::cockpit, &Cockpit::lookPoint);
  if (!lookPoint) return {};
  const Vec3 angles = ToEuler(lookPoint->Rotation());
  return fmt::format("LookPoint Rotation :{:.2f}, {:.2f}, {:.2f}", RegulateAngle(angles.x), RegulateAngle(angles.y),
                     RegulateAngle(angles.z));
}

std::string Device() { return RichText::Escape(SystemInfoUtility::Dump()); }

std::string Player(const PlayerShared* player) {
  if (!player) return "Player is not found.";
  const PlayerStatus& status = player->status;
  std::string text = fmt::format(
      "ObjectId: {}\nUserId: {}\nName: {}\nTeamId: {}\nAttr: {}\nState: {}\nPos: {}\nRot: {}\nHP: {} / {}\n"
      "Stamina: {} / {}\nAtk: {}\nRob: {:.2f}\nSpeed: {:.2f}\nAutoHeal: {:.2f} / {:.2f}\nCard:",
      player->GetObjectId(), player->userData.userId, RichText::Escape(player->userData.name), player->teamId,
      AttributesOf(*player), NameOf(player->GetState()), Form(player->GetOwnerPosition()),
      Form(ToEuler(player->GetOwnerRotation())), status.hp.Value(), status.maxHp.Value(), status.stamina.Value(),
      status.maxStamina.Value(), status.attack.Value(), status.robberyPower.Value(), status.speed.Value(),
      status.autoHealStartTime.value, status.autoHealStartTime.max);
  for (const Own<Battle::Card>& card : player->cards) text += "\n" + LineOf(*card, *player);
  text += "\nStatusEffect:";
  for (const Battle::StatusEffect& effect : player->statusEffects) text += "\n" + LineOf(effect);
  return text;
}

std::string Server() {
  const Ref<StateBattle> battle = StateBattle::Running();
  if (!battle || !battle->battleClient) return {};
  const Packet::WorldDebug debug = battle->battleClient->Link().NewestSnapshot().OrDefault().worldDebug.OrDefault();
  return fmt::format(
      "ServerFPS: {}\nTotalSessionPlayerNum: {}\nCreatedPlayerNum: {}\nCreatedBotNum: {}\nReadyPlayerNum: {}",
      debug.serverFPS, debug.totalSessionPlayerNum, debug.createdPlayerNum, debug.createdBotNum, debug.readyPlayerNum);
}

std::string System() {
  const Vec2Int monitor = Display::I()->MonitorSize();
  const Vec2Int size = Screen::I()->Size();
  const Rect safeArea = Screen::I()->SafeArea();
  return fmt::format(
      "Screen Resolution: {} x {}\nScreen Size: {} x {}\nScreen SafeArea: {:.0f}, {:.0f}, {:.0f}, {:.0f}\n"
      "Screen dpi: {}\nScreen Sleep Timeout: {}\nScreen Orientation: {}\nQuality Level: {}\nMemory: {} MB",
      monitor.x, monitor.y, size.x, size.y, safeArea.Min().x, safeArea.Max().x, safeArea.Min().y, safeArea.Max().y,
      Display::I()->MonitorDpi(), Platform::I()->awakeCount > 0 ? "Never" : "System",
      NameOf(Screen::I()->Orientation()), AccountManager::I()->config.QualityLevel(), UsedMemory());
}

std::string Fps::operator()() {
  ++frameCount;
  const double elapsed = Time::Real() - startTime;
  if (elapsed >= MeasuringSeconds) {
    const double cpuTime = CpuTimeOfThisThread();
    averageFps = frameCount / elapsed;
    averageCpuFrameTime = (cpuTime - startCpuTime) * 1000 / frameCount;
    frameCount = 0;
    startTime += elapsed;
    startCpuTime = cpuTime;
  }
  const float delta = Time::UnscaledDelta();
  return fmt::format(
      "FPS: {:05.2f} ({:05.2f})\nDelta Time: {:.3f}\nFixed Delta Time: {:.2f}\nTarget Frame Rate: {}\n"
      "Time Scale: {:.2f}\nFrame Time (CPU): {:.3f} ms",
      averageFps, delta > 0 ? 1 / delta : 0, Time::Delta(), Time::FixedDelta(), Application::I()->targetFrameRate,
      Time::Scale(), averageCpuFrameTime);
}

}  // namespace Qel::UIDebugShow
