#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/gpu/Material.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class SkinnedMeshRenderer;

// Writes shader values into all materials of a character every frame, so that an artist can try them out. In a tool
// without a GameManager it finds its character by itself; in the game it does nothing until somebody calls FindActor
// and FindActorMaterials.
class OverrideActorShaderParameter : public Component {
 public:
  template <class T>
  struct StringPair {
    void Fields(FieldVisitor& f);

    std::string key;
    T value{};
  };
  using StringIntPair = StringPair<int>;
  using StringFloatPair = StringPair<float>;
  using StringColorPair = StringPair<Color>;
  using StringVector4Pair = StringPair<Vec4>;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Unless `target` is set, it becomes the viewed player of a battle, or the first skinned character of a tool.
  void FindActor();
  // Collects the materials of the skinned meshes below `actor`. A second call does nothing.
  void FindActorMaterials(Ref<SceneObject> actor);
  PropertyId GetShaderPropertyNameId(const std::string& name);

  // These four are skipped while their key is empty.
  StringIntPair shaderIntParameter;
  StringFloatPair shaderFloatParameter;
  StringColorPair shaderColorParameter;
  StringVector4Pair shaderVectorParameter;

  std::vector<StringIntPair> shaderIntParameters;
  std::vector<StringFloatPair> shaderFloatParameters;
  std::vector<StringColorPair> shaderColorParameters;
  std::vector<StringVector4Pair> shaderVectorParameters;
  Ref<SceneObject> target;

 private:
  struct Original {
    Ref<SkinnedMeshRenderer> renderer;
    std::vector<AssetRef<Material>> materials;
  };

  void OnStart() override;
  void OnDisable() override;
  template <class T>
  void Write(const StringPair<T>& parameter);

  std::vector<Original> originalMaterials;
  std::vector<AssetRef<Material>> materials;
  std::map<std::string, PropertyId> shaderPropertyNameIds;
};

}  // namespace Qel
