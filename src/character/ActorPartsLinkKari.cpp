/*
 * Leads from a part's template to the model that the link on its root points to.
 */
#include "character/ActorPartsLinkKari.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<ActorPartsLinkKari> registered;

}  // namespace

Ref<SceneObject> ActorPartsLinkKari::ModelOf(const AssetRef<Template>& part) {
  // An empty part is caught before its root is asked for.
  const Ref<ActorPartsLinkKari> link = part ? part->Root().Get<ActorPartsLinkKari>() : nullptr;
  return link ? link->linkedModel : nullptr;
}

void ActorPartsLinkKari::Fields(FieldVisitor& f) { f("linkedModel", linkedModel); }

}  // namespace Qel
