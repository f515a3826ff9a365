/*
 * Loads a gang's stage prefab, puts the gang's member on its mark and plays the timeline over
 * them. Load gives up with null when the gang has no record or the prefab no GachaStage, but it
 * goes on without a member, so the methods that use the member test for it first. The timeline
 * reaches Walk, Cheer, Fly, Land and Pose by the names registered in Fields, and SetLevel stores
 * the level that DropBullet later puts into its effect's path.
 */
#include "home/gacha/GachaStage.h"

#include "actor/ActorPlayer.h"
#include "assets/ResourceManager.h"
#include "battle/player/states/EventStates.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "engine/timeline/PlayableDirector.h"
#include "home/stage/HomeActor.h"
#include "online/net/ProtocolEx.h"
#include "render/effects/EffectManager.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<GachaStage> registered;

// The pose number is set before the trigger, so that the state which the trigger starts already
// finds it.
void PlayEvent(const Ref<ActorPlayer>& member, PlayerStateGameEvent::Type pose) {
  if (!member) return;
  member->SetInteger(Actor::hash_int_game_event_type, static_cast<int>(pose));
  member->SetTrigger(Actor::hash_trg_state_game_event);
}

}  // namespace

Task<Ref<GachaStage>> GachaStage::Load(PathOf path, ::common::Character character) {
  const Game::Character gang = ProtocolEx::ToBattle(character);
  const Game::CharacterRecord* record = gang.Record();
  if (!record) co_return nullptr;
  const AssetRef<Template> original =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>((record->*path)(), "prefab");
  Ref<GachaStage> stage = original ? Instantiate(original)->Get<GachaStage>() : nullptr;
  if (!stage) co_return nullptr;
  // Destroys the unfinished stage on any way out before the final return has emptied `stage`.
  const Finally discard([&] {
    if (stage) Destroy(stage->object);
  });
  const auto member = co_await Try(AssembleHomeActor(gang, stage->mark));
  if (!member) Log::Warning("a draw has nobody on its stage: {}", Log::Describe(member.failure));
  if (member) stage->member = *member.value;
  if (stage->member) stage->member->SetFacialHome();
  co_return std::exchange(stage, nullptr);  // `discard` then finds nothing to destroy
}

void GachaStage::Fields(FieldVisitor& f) {
  f("film", film);
  f("mark", mark);
  f("landing", landing);
  f("levels", levels);
  f.Function("Walk", &GachaStage::Walk);
  f.Function("Cheer", &GachaStage::Cheer);
  f.Function("Fly", &GachaStage::Fly);
  f.Function("Land", &GachaStage::Land);
  f.Function("Pose", &GachaStage::Pose);
}

void GachaStage::OnDisable() {
  if (const Ref<GameManager> game = GameManager::I()) game->cameraBrain->Cut();
}

// Skip moves the film to its end from outside, and the loop notices at its next check. `film` is
// tested again each time because the stage may be destroyed while this waits.
Task<> GachaStage::Play() const {
  GameManager::I()->cameraBrain->Cut();
  film->Stop();
  film->Play();
  while (film && film->GetTime() < film->Duration()) co_await NextFrame();
}

void GachaStage::Skip() const { film->Advance(film->Duration()); }

void GachaStage::Say(SoundDefine::VoiceGroupId line) const {
  if (const auto voice = member ? member->object->Get<CharacterVoicePlayer>() : nullptr) voice->Play(line);
}

void GachaStage::SetLevel(int newLevel) {
  level = newLevel;
  // Level 2 of 3 shows levels[1] alone; a level outside 1 to levels.size() hides them all.
  for (size_t i = 0; i < levels.size(); ++i) levels[i]->SetActive(int(i) + 1 == level);
}

void GachaStage::DropBullet() const {
  EffectManager::I()->CreateEffect(fmt::format("Fx/fx_bullet_gacha/fx_bullet_fall_e{}", level), landing);
}

void GachaStage::Walk() {
  if (member) member->BulletGachaWalk();
}
void GachaStage::Fly() {
  if (member) member->SetTrigger(Actor::hash_trg_state_fly);
}
void GachaStage::Land() {
  if (member) member->SetTrigger(Actor::hash_trg_state_landing);
}
void GachaStage::Cheer() { PlayEvent(member, PlayerStateGameEvent::Type::BattleEnd_Success); }
void GachaStage::Pose() { PlayEvent(member, PlayerStateGameEvent::Type::BattleWin); }

}  // namespace Qel
