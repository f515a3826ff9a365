/*
 * Loads a gang's resources and template, instantiates it below the parent and combines its body
 * parts. Each wait may outlive the objects involved, so they are checked again afterwards.
 */
#include "home/stage/HomeActor.h"

#include "actor/ActorPlayer.h"
#include "assets/ResourceManager.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/scene/Template.h"

namespace Qel {

Task<Ref<ActorPlayer>> AssembleHomeActor(Game::Character character, Ref<SceneObject> parent) {
  const Game::CharacterRecord* record = character.Record();
  if (!record) co_return nullptr;  // a team mate may have a gang of a later version
  co_await ResourceManager::I()->LoadGangResourcesForHome(record->characterId);
  const AssetRef<Template> model =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>(record->HomeActorPrefabPath(), "prefab");
  if (!model || !parent) co_return nullptr;
  const Ref<ActorPlayer> actor = Instantiate(model, parent)->Get<ActorPlayer>();
  actor->character = character;
  actor->Setup(/*immediateCombineParts=*/false);
  co_await actor->CombineParts(Actor::CombineQuality::Full());
  // The actor hangs below `parent`, and may have been destroyed with it while the parts were
  // loading.
  if (!actor) co_return nullptr;
  if (!actor->isPartsCombined) {
    // An incomplete body must not stay below `parent`, as the caller gets no reference to remove
    // it by.
    Destroy(actor->object);
    co_return nullptr;
  }
  actor->CheckBlendshapeCount();
  actor->SetFacialState(PlayerStateId::Idle);
  co_return actor;
}

}  // namespace Qel
