/*
 * Writes a live tree or a template as JSON by walking it from the root down. WriteNode handles one
 * object and calls itself for the children, while references in component fields become paths
 * relative to `root`. These paths and the component keys must stay in the form that TemplateReader
 * parses.
 */
#include <fmt/format.h>

#include "engine/fields/Fields.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"

namespace Qel {

// Writes a tree as the JSON that TemplateReader reads, leaving out what an object has by default.
class TemplateWriter final : public FieldWriter {
 public:
  explicit TemplateWriter(const SceneObject& root) : root(root) {}

  // The result stands alone: what came from a base template is written out in full, without a
  // "template" key.
  Json WriteNode(const SceneObject& node) const {
    Json json = Json::Members{{"name", node.name}};
    if (!node.tag.empty()) json.Set("tag", node.tag);
    if (node.Layer() != Layers::Default) json.Set("layer", Layers::ToJson(node.Layer()));
    if (node.side != Side::Inherited) json.Set("side", NameOf(node.side));
    if (!node.IsActiveSelf()) json.Set("active", false);
    if (node.LocalPosition() != Vec3()) json.Set("position", ValueToJson(node.LocalPosition()));
    if (node.LocalRotation() != Quat()) json.Set("rotation", ValueToJson(node.LocalRotation()));
    if (node.LocalScale() != Vec3(1)) json.Set("scale", ValueToJson(node.LocalScale()));

    Json components;
    for (const Ref<Component>& component : node.GetAll<Component>()) {
      Json fields = WriteRecord(AnyRecord(*component));
      if (!component->IsEnabled()) fields.Set("enabled", false);
      // KeyOf numbers components of the same class, so a second one gets its own entry instead of
      // replacing the first.
      components.Set(KeyOf(*component), std::move(fields));
    }
    if (!components.IsNull()) json.Set("components", std::move(components));

    Json::Array children;
    for (const SceneObject& child : node.Children()) children.push_back(WriteNode(child));
    if (!children.empty()) json.Set("children", std::move(children));
    return json;
  }

 private:
  bool WritesEnumsByName() const override { return true; }

  Json PathTo(const Object& target) const override {
    const auto* component = dynamic_cast<const Component*>(&target);
    const SceneObject* node = component ? component->object.Get() : dynamic_cast<const SceneObject*>(&target);
    if (!node || !node->IsBelow(root)) return {};
    // With the root at "World/Menu", the object "World/Menu/Title" becomes "Title": the root's 10
    // characters and the slash are cut off. This relies on the IsBelow check above.
    const std::string path = node == &root ? "." : node->Path().substr(root.Path().size() + 1);
    return component ? path + ":" + KeyOf(*component) : path;
  }

  static std::string KeyOf(const Component& component) {
    int number = 1;
    for (const Ref<Component>& other : component.object->GetAll<Component>()) {
      if (other == &component) break;
      // Only the exact class counts, not derived ones, just as ComponentKey::FindOn counts when
      // reading. The two must agree, or references would bind to another component.
      if (&other->Class() == &component.Class()) ++number;
    }
    return number == 1 ? component.Class().name : fmt::format("{}#{}", component.Class().name, number);
  }

  const SceneObject& root;
};

Json TreeToJson(const SceneObject& root) { return TemplateWriter(root).WriteNode(root); }

}  // namespace Qel
