/*
 * Turns the JSON of a .prefab or .scene file into a tree of template objects. ReadTree makes the
 * root, and ReadNode goes through its properties, components and children, calling itself for each
 * nested object. A node may start as a copy of another template, in which case the JSON only
 * modifies what the copy brought along. References by path are collected in `links` during reading
 * and bound in one go at the end, so they may point forward in the file.
 */
#include <charconv>
#include <filesystem>
#include <unordered_set>

#include <fmt/format.h>

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Layers.h"
#include "engine/scene/ObjectPath.h"
#include "engine/scene/Template.h"
#include "engine/scene/TreeCopier.h"

namespace Qel {

// Builds one template's tree from its JSON. References by path are bound once the whole tree exists.
class TemplateReader final : public FieldReader {
 public:
  using FieldReader::FieldReader;

  SceneObject& ReadTree(const Json& json, const std::string& name) {
    RequireObject(json);
    SceneObject& root = MakeNode(json);
    // Set before ReadNode, so a "name" in the JSON replaces it.
    root.name = name;
    ReadNode(root, json);
    for (const PendingLink& link : links) Bind(root, link);
    return root;
  }

  // Keeps the current place along with the path, because an error shows up only after reading has
  // moved on.
  void Link(const std::string& path, Binder bind) override { links.push_back({place, path, std::move(bind)}); }

 private:
  struct PendingLink {
    std::string place;
    std::string path;
    Binder bind;
  };

  // "Text" is an object's first Text, "Text#2" its second.
  struct ComponentKey {
    explicit ComponentKey(std::string_view key) : className(key.substr(0, key.find('#'))) {
      // For "Text#2" the class name is 4 long, so the number is read from offset 5. Without digits
      // after the '#' it stays 1. `className` is a view, so the key's text must outlive this
      // object.
      if (className.size() < key.size()) std::from_chars(key.data() + className.size() + 1, key.end(), number);
    }
    Component* FindOn(const SceneObject& object) const {
      int seen = 0;
      for (Component* component : object.components) {
        if (component->Class().name == className && ++seen == number) return component;
      }
      return nullptr;
    }

    std::string_view className;
    int number = 1;
  };

  static void RequireObject(const Json& json) {
    if (!json.IsObject()) throw JsonError("a scene object is written as {...}");
  }

  // An empty node, or a copy of the template that it is based on.
  SceneObject& MakeNode(const Json& json) {
    // Stays null if the base can't be read, and the node then starts empty but still takes the
    // rest of its JSON.
    SceneObject* node = nullptr;
    if (const Json* base = json.Find("template")) {
      Within("template", [&] {
        AssetRef<Template> original;
        FieldKind<AssetRef<Template>>::Read(original, *base, *this);
        if (original) node = &TreeCopier::Copy(original->Root(), /*asTemplate=*/true);
      });
    }
    return node ? *node : *new SceneObject("Object", /*isTemplate=*/true);
  }

  void ReadNode(SceneObject& node, const Json& json) {
    for (const auto& [key, value] : json.AsObject()) {
      if (key == "children") {
        // Entries of a proper array name themselves in errors. For a value of the wrong type, the
        // key itself is named.
        Within(value.IsArray() ? "" : key, [&] { ReadChildren(node, value); });
      } else if (key == "components") {
        Within(value.IsObject() ? "" : key, [&] { ReadComponents(node, value); });
      } else if (key != "template" && key != "at") {
        // Each property is read in its own Within, so a bad one doesn't keep the others from being
        // read. "template" and "at" are left out because MakeNode and ReadChild deal with them.
        Within(key, [&] { ReadProperty(node, key, value); });
      }
    }
  }

  void ReadProperty(SceneObject& node, std::string_view key, const Json& value) {
    if (key == "name") {
      node.name = value.AsText();
    } else if (key == "tag") {
      node.tag = value.AsText();
    } else if (key == "layer") {
      node.SetLayer(Layers::FromJson(value));
    } else if (key == "side") {
      FieldKind<Side>::Read(node.side, value, *this);
    } else if (key == "active") {
      node.activeSelf = value.AsBool();
    } else if (key == "position") {
      node.SetLocalPosition(ValueFromJson<Vec3>(value));
    } else if (key == "rotation") {
      node.SetLocalRotation(ValueFromJson<Quat>(value));
    } else if (key == "scale") {
      // A single number scales all axes: 2 means (2, 2, 2).
      node.SetLocalScale(value.IsNumber() ? Vec3(ValueFromJson<float>(value)) : ValueFromJson<Vec3>(value));
    } else {
      throw JsonError("an object has no such property");
    }
  }

  void ReadComponents(SceneObject& node, const Json& json) {
    for (const auto& [key, fields] : json.AsObject()) {
      Within(key, [&] {
        const ComponentKey wanted(key);
        ComponentClass* componentClass = ComponentClass::Named(wanted.className);
        if (!componentClass) throw JsonError("unknown component");
        // A component that came with the base is modified, and one that isn't there is attached.
        // On an empty object, "Text" and then "Text#2" thus attach two.
        Component* component = wanted.FindOn(node);
        if (!component) component = &node.Attach(*componentClass);
        // Different keys can lead to one component: "Text" and "Text#1" do, as does an "at" entry
        // for an object read before.
        ClaimOnce(*component);
        ReadRecord(AnyRecord(*component), fields, {"enabled"});
        if (const Json* enabled = fields.Find("enabled")) component->SetEnabled(enabled->AsBool());
      });
    }
  }

  void ReadChildren(SceneObject& node, const Json& json) {
    // Counted before anything is added, so two new children with the same name stay two objects
    // instead of the second modifying the first. For a node reached through "at", the count
    // includes children that were added to it earlier in the file.
    const size_t inherited = node.children.size();
    for (const Json& child : json.AsArray()) {
      const Json* name = child.Find("at") ? child.Find("at") : child.Find("name");
      Within(name && name->IsText() ? name->AsText() : "(child)", [&] { ReadChild(node, child, inherited); });
    }
  }

  // A child with the name of one of the first `inherited` children (those of the base template) modifies that child.
  void ReadChild(SceneObject& node, const Json& json, size_t inherited) {
    RequireObject(json);
    // The order decides between the forms of an entry: with "folder" all its other keys are
    // ignored, and with "at" a "name" renames the target instead of selecting a child.
    if (const Json* folder = json.Find("folder")) return AddFolder(node, *folder);
    if (const Json* path = json.Find("at")) return ReadAt(node, path->AsText(), json);
    const Json* name = json.Find("name");
    for (size_t i = 0; name && i < inherited; ++i) {
      if (node.children[i]->name != name->AsText()) continue;
      if (json.Find("template")) throw JsonError("a child that came with the base can't get another template");
      return ReadNode(*node.children[i], json);
    }
    SceneObject& child = MakeNode(json);
    // Link only sets the pointers and adds the child to the list; nothing is activated or told.
    // The scene is null because a template's objects are in none.
    child.Link(&node, nullptr);
    ReadNode(child, json);
  }

  // Modifies an existing descendant of `node`.
  void ReadAt(SceneObject& node, const std::string& path, const Json& json) {
    // Looked up at once, unlike the references in fields, so the path reaches only objects that
    // exist by this point of the file.
    const Ref<SceneObject> target = FindByPath(node, path);
    if (!target) throw JsonError("there is no such object");
    if (json.Find("template")) throw JsonError("an object that is there already can't get another template");
    ReadNode(*target, json);
  }

  void AddFolder(SceneObject& node, const Json& reference) {
    AssetRef<AssetFolder> folder;
    FieldKind<AssetRef<AssetFolder>>::Read(folder, reference, *this);
    if (!folder) return;
    for (const AssetRef<Asset>& asset : folder->assets) {
      // Each template in the folder becomes a child under its own root's name. Assets of other
      // types are passed over.
      if (const auto original = asset.As<Template>())
        TreeCopier::Copy(original->Root(), /*asTemplate=*/true).Link(&node, nullptr);
    }
  }

  // A second reading could move the fields that wait for their links.
  void ClaimOnce(const Component& component) {
    if (!readComponents.insert(&component).second) throw JsonError("this component is written twice");
  }

  // ":Text#2" may follow the path of the object.
  void Bind(SceneObject& root, const PendingLink& link) {
    // "Panel/Title:Text#2" splits into the path "Panel/Title" and the key "Text#2". Without a
    // colon both views have the same length, which is how the branches below tell the cases apart.
    const std::string_view text = link.path;
    const std::string_view path = text.substr(0, text.find(':'));
    const Ref<SceneObject> target = FindByPath(root, path);
    if (target && path.size() < text.size()) {
      Component* component = ComponentKey(text.substr(path.size() + 1)).FindOn(*target);
      if (component && link.bind(*component)) return;
    } else if (target) {
      // A path without a component is offered to the object itself and then to its components in
      // order, until the binder accepts one. A field for a component can therefore name just the
      // object.
      if (link.bind(*target)) return;
      if (std::ranges::any_of(target->components, [&](Component* component) { return link.bind(*component); })) return;
    }
    // Reading left this field long ago, so its place is put back for the error.
    place = link.place;
    ReportError(fmt::format("{} '{}'", target ? "nothing that fits is at" : "there is no object at", text));
  }

  std::vector<PendingLink> links;
  std::unordered_set<const Component*> readComponents;
};

AssetRef<Template> Template::FromJson(const Json& json, const std::string& origin,
                                      const FieldReader::AssetFinder& findAsset) {
  // The root is named after the file: "ui/Menu.prefab" gives "Menu".
  return MakeAsset<Template>(&TemplateReader(origin, findAsset).ReadTree(json, std::filesystem::path(origin).stem()));
}

namespace {

AssetDraft DecodeTemplate(const AssetData& data) {
  return DraftFromJson(data, [](const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
    return AssetRef<Asset>(Template::FromJson(json, path, needed));
  });
}

const AssetReader templateReader(".prefab", &DecodeTemplate);
const AssetReader sceneReader(".scene", &DecodeTemplate);

}  // namespace
}  // namespace Qel
