/*
 * Gives each giant screen its own render texture and lets the battle find one to draw into.
 * OnCreate makes the texture, puts it on the screen's materials and then lists the screen with the
 * manager; OnDestroy takes it off the list. The manager hands out the first texture it finds, in
 * the order of listing.
 */
#include "battle/stage/TopPlayerScreen.h"

#include "core/helpers/Collections.h"
#include "engine/fields/Fields.h"
#include "engine/gpu/LoadedMaterials.h"
#include "engine/render/Renderer.h"

namespace Qel {
namespace {

const Registered<TopPlayerScreenObject> registered;

}  // namespace

TopPlayerScreenObject::TopPlayerScreenObject() = default;
TopPlayerScreenObject::~TopPlayerScreenObject() = default;

void TopPlayerScreenObject::Fields(FieldVisitor& f) { f("resolution", resolution); }

void TopPlayerScreenObject::OnCreate() {
  renderTexture = MakeAsset<RenderTexture>(TextureDescription{.size = resolution});
  for (const Ref<Renderer>& screen : object->GetAllInChildren<Renderer>()) {
    // Listed here, so that ShaderWarmUp compiles the shader for this kind of texture before the screen is seen.
    const AssetRef<Material> material = screen->OwnMaterial();
    if (!material) continue;
    // Set on the renderer's own material, so that other objects with the same material don't show
    // the top player's view.
    material->Set("_MainTex", AssetRef<Texture>(renderTexture));
    LoadedMaterials::I()->Add(*material);
  }
  // Comes last, so a newly listed screen already has its texture.
  TopPlayerScreenManager::I()->AddObject(this);
}

void TopPlayerScreenObject::OnDestroy() {
  // Asks only for an existing manager, because there is nothing to remove from a new one.
  if (const auto manager = TopPlayerScreenManager::IfCreated()) manager->RemoveObject(this);
}

bool TopPlayerScreenManager::AddObject(Ref<TopPlayerScreenObject> object) {
  return AddIfNotContains(screenObjects, object);
}

bool TopPlayerScreenManager::RemoveObject(Ref<TopPlayerScreenObject> object) {
  return std::erase(screenObjects, object) > 0;
}

AssetRef<RenderTexture> TopPlayerScreenManager::TryFindTopPlayerScreenRenderTexture() const {
  for (const Ref<TopPlayerScreenObject>& screen : screenObjects) {
    if (screen && screen->renderTexture) return screen->renderTexture;
  }
  return {};
}

}  // namespace Qel
