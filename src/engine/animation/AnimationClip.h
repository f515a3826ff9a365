#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Keyframes.h"
#include "engine/assets/InlineAsset.h"

namespace Qel {

class SceneObject;

// Calls the function of this name (FieldVisitor::Function) when its clip passes `time`.
struct ClipEvent {
  void Fields(FieldVisitor& f);
  // Calls the function. A missing target or function, or an exception from it, is logged.
  void Call(SceneObject& root) const;

  float time = 0;
  std::string function;
  std::string target = ".";  // from the animated object
  bool isOptional = false;   // it is no mistake if nothing there has the function
};

// An .anim file: how poses, switches and stored fields of a tree change over time. See docs/animation.md.
class AnimationClip : public Asset {
 public:
  struct Track {
    std::string path;      // of an object, from the animated one
    std::string property;  // "position", "rotation", "scale", "active" or "Component.field"
    Keyframes keyframes;
  };

  // An invalid track or event is logged and skipped.
  static AssetRef<AnimationClip> FromJson(const Json& json, FieldReader& reader);

  // An asset that a track switches to, by its path.
  AssetRef<Asset> NamedAsset(std::string_view path) const;
  // Adds the events from `from` up to, but without, `to` seconds, once for each round of a loop. The end of a clip
  // that doesn't loop is passed when it is reached.
  void CollectEvents(double from, double to, std::vector<ClipEvent>& passed) const;
  std::string Describe() const override { return Path().empty() ? "clip " + name : Path(); }

  std::string name;  // its file's, unless it says another
  float length = 0;  // seconds; up to its last key or event, unless it says another
  float frameRate = 30;
  bool loop = false;
  std::vector<Track> tracks;
  std::vector<ClipEvent> events;        // by time
  std::optional<Keyframes> rootMotion;  // where the whole body has got to, in the space in which it started

 private:
  void ReadTracks(const Json& json, FieldReader& reader);
  float LastTime() const;

  std::vector<AssetRef<Asset>> namedAssets;
};

template <>
struct FieldKind<AssetRef<AnimationClip>> : InlineAssetKind<AnimationClip> {};

}  // namespace Qel
