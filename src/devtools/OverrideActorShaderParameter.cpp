/*
 * Gives a character private copies of its materials and writes the chosen shader values into them
 * each frame. FindActor picks the character, FindActorMaterials swaps the copies in and remembers
 * the originals, and FrameStep writes through Write, which looks up property ids in a cache.
 * OnDisable puts the originals back. The list of copies also serves as the state: while it is
 * empty, nothing is written and a new collection may begin.
 */
#include "devtools/OverrideActorShaderParameter.h"

#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/scene/Search.h"
#include "shell/GameManager.h"

namespace Qel {

const Registered<OverrideActorShaderParameter> registered;

template <class T>
void OverrideActorShaderParameter::StringPair<T>::Fields(FieldVisitor& f) {
  f("key", key);
  f("value", value);
}

void OverrideActorShaderParameter::Fields(FieldVisitor& f) {
  f("shaderIntParameter", shaderIntParameter);
  f("shaderFloatParameter", shaderFloatParameter);
  f("shaderColorParameter", shaderColorParameter);
  f("shaderVectorParameter", shaderVectorParameter);
  f("shaderIntParameters", shaderIntParameters);
  f("shaderFloatParameters", shaderFloatParameters);
  f("shaderColorParameters", shaderColorParameters);
  f("shaderVectorParameters", shaderVectorParameters);
  f("target", target);
}

void OverrideActorShaderParameter::OnStart() {
  // With a GameManager the character may not exist yet, so finding it is left to a caller.
  if (GameManager::IsValid()) return;
  FindActor();
  FindActorMaterials(target);
}

void OverrideActorShaderParameter::FindActor() {
  if (target) return;
  if (GameManager::IsValid()) {
    // Each link from the battle to the actor can be missing; `target` then stays empty, and a
    // later call tries again.
    const Ref<StateBattle> battle = StateBattle::Running();
    const Ref<PlayerShared> viewed = battle && battle->cockpit ? battle->cockpit->targetPlayer : nullptr;
    if (viewed && viewed->actor) target = viewed->actor->object;
  } else if (const Ref<SkinnedMeshRenderer> skinned = FindObjectOfType<SkinnedMeshRenderer>()) {
    // The mesh may sit deep inside the character, so this climbs to the topmost parent to cover
    // its other meshes too.
    target = skinned->object;
    while (target->Parent()) target = target->Parent();
  }
}

void OverrideActorShaderParameter::FindActorMaterials(Ref<SceneObject> actor) {
  // Collecting twice would store the copies as originals, and the real ones could not be restored.
  if (!actor || !materials.empty()) return;
  for (const Ref<SkinnedMeshRenderer>& renderer : actor->GetAllInChildren<SkinnedMeshRenderer>()) {
    // Saved before the loop below replaces the renderer's entries.
    originalMaterials.push_back({renderer, renderer->materials});
    for (AssetRef<Material>& material : renderer->materials) {
      // The same copy goes to the renderer and to the list, so later writes show on this character
      // and leave the shared material alone.
      if (material) materials.push_back(material = material->Copy());
    }
  }
}

PropertyId OverrideActorShaderParameter::GetShaderPropertyNameId(const std::string& name) {
  // The id is looked up by name once and then kept, since Write asks for it for each parameter in
  // every frame.
  auto found = shaderPropertyNameIds.find(name);
  if (found == shaderPropertyNameIds.end()) found = shaderPropertyNameIds.emplace(name, PropertyId::Named(name)).first;
  return found->second;
}

template <class T>
void OverrideActorShaderParameter::Write(const StringPair<T>& parameter) {
  // A shader takes an integer as a float.
  using Sent = std::conditional_t<std::is_integral_v<T>, float, T>;
  // One id serves all the materials. An int value of 3 is sent as 3.0f, while colors and vectors
  // go unchanged.
  const PropertyId id = GetShaderPropertyNameId(parameter.key);
  for (const AssetRef<Material>& material : materials) material->Set(id, static_cast<Sent>(parameter.value));
}

void OverrideActorShaderParameter::FrameStep() {
  if (materials.empty()) return;
  const auto writeIfNamed = [this](const auto&... parameter) {
    ((parameter.key.empty() ? void() : Write(parameter)), ...);
  };
  // The single parameters go first, so a list entry of the same name wins: with 1 in the single
  // float and 2 in the list, the materials end up with 2.
  writeIfNamed(shaderIntParameter, shaderFloatParameter, shaderColorParameter, shaderVectorParameter);
  for (const StringIntPair& parameter : shaderIntParameters) Write(parameter);
  for (const StringFloatPair& parameter : shaderFloatParameters) Write(parameter);
  for (const StringColorPair& parameter : shaderColorParameters) Write(parameter);
  for (const StringVector4Pair& parameter : shaderVectorParameters) Write(parameter);
}

void OverrideActorShaderParameter::OnDisable() {
  for (Original& original : std::exchange(originalMaterials, {})) {
    // The renderer may have been destroyed since its materials were saved.
    if (original.renderer) original.renderer->materials = std::move(original.materials);
  }
  materials.clear();
}

}  // namespace Qel
