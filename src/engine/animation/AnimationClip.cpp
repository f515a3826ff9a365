/*
 * Reads animation clips from JSON and answers what a player asks of them while they run. FromJson
 * fills the plain fields first, then the tracks and the root motion, which need the frame rate,
 * and last the length, which may depend on all of them. Events are kept sorted by time, and both
 * LastTime and CollectEvents build on that order. CollectEvents only copies out the events a step
 * has passed; ClipEvent::Call runs one later, on an object found from the animated root.
 */
#include "engine/animation/AnimationClip.h"

#include <filesystem>

#include "engine/assets/AssetReader.h"
#include "engine/base/Log.h"
#include "engine/scene/ObjectPath.h"
#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

// The members of a clip's file that are plain fields.
struct ClipHead {
  void Fields(FieldVisitor& f) {
    f("name", clip.name);
    f("length", length);
    f("frameRate", clip.frameRate);
    f("loop", clip.loop);
    f("events", clip.events);
  }

  AnimationClip& clip;
  // Empty if the file gives no length, which differs from a length of 0: only then is the last key
  // or event used.
  std::optional<float> length;
};

AssetRef<Asset> MakeClip(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  FieldReader reader(path, needed);
  const AssetRef<AnimationClip> clip = AnimationClip::FromJson(json, reader);
  // A clip without a name of its own takes its file's, without the extension: "walk.anim" gives
  // "walk".
  if (clip->name.empty()) clip->name = std::filesystem::path(path).stem();
  return clip;
}

const AssetReader reader(".anim", [](const AssetData& data) { return DraftFromJson(data, &MakeClip); });

}  // namespace

void ClipEvent::Fields(FieldVisitor& f) {
  f("time", time);
  f("function", function);
  f("target", target);
  f("isOptional", isOptional);
}

void ClipEvent::Call(SceneObject& root) const {
  const Ref<SceneObject> object = FindByPath(root, target);
  if (!object) return Log::Error("{}: there is no '{}' to call '{}' on", root.Path(), target, function);
  const SceneObject& callee = *object;  // stays in memory even if the function destroys it
  try {
    // Being optional silences only a missing function. A missing target is logged above in either
    // case.
    if (!callee.Call(function) && !isOptional) Log::Error("{} has no function '{}'", callee.Path(), function);
  } catch (...) {
    Log::Failure(callee.Path() + "." + function);
  }
}

AssetRef<AnimationClip> AnimationClip::FromJson(const Json& json, FieldReader& reader) {
  AssetRef<AnimationClip> clip = MakeAsset<AnimationClip>();
  ClipHead head{*clip};
  reader.ReadRecord(AnyRecord(head), json, {"tracks", "rootMotion"});
  // Written as a negation so that NaN fails too. The check must precede ReadTracks, which passes
  // the rate on to the keyframes.
  if (!(clip->frameRate > 0) || !std::isfinite(clip->frameRate)) throw JsonError("the frame rate must be above 0");
  // Goes before the sort, as NaN has no place in an order. The sort is stable, so events at the
  // same time keep the file's order.
  std::erase_if(clip->events, [](const ClipEvent& event) { return !std::isfinite(event.time); });
  std::ranges::stable_sort(clip->events, {}, &ClipEvent::time);

  if (const Json* tracks = json.Find("tracks")) clip->ReadTracks(*tracks, reader);
  if (const Json* motion = json.Find("rootMotion")) {
    reader.Within("rootMotion", [&] { clip->rootMotion.emplace(*motion, clip->frameRate); });
  }
  clip->length = head.length.value_or(clip->LastTime());
  if (!(clip->length >= 0) || !std::isfinite(clip->length)) throw JsonError("the length must be 0 or more");
  return clip;
}

void AnimationClip::ReadTracks(const Json& json, FieldReader& reader) {
  for (const auto& [path, properties] : json.AsObject()) {
    for (const auto& [property, keys] : properties.AsObject()) {
      reader.Within(path + ":" + property, [&] {
        const auto meaning = property == "rotation" ? Keyframes::Meaning::Rotation : Keyframes::Meaning::Plain;
        tracks.push_back({path, property, Keyframes(keys, frameRate, meaning)});
      });
    }
  }
  for (const std::string& path : AssetPathsIn(json)) {
    // Holding these references is what lets NamedAsset find an asset by its path later.
    if (AssetRef<Asset> asset = reader.AssetNamed("@" + path)) namedAssets.push_back(std::move(asset));
  }
}

float AnimationClip::LastTime() const {
  float last = rootMotion ? rootMotion->EndTime() : 0;
  for (const Track& track : tracks) last = std::max(last, track.keyframes.EndTime());
  return events.empty() ? last : std::max(last, events.back().time);
}

AssetRef<Asset> AnimationClip::NamedAsset(std::string_view path) const {
  const auto found = std::ranges::find(namedAssets, path, [](const AssetRef<Asset>& asset) { return asset->Path(); });
  return found == namedAssets.end() ? nullptr : *found;
}

void AnimationClip::CollectEvents(double from, double to, std::vector<ClipEvent>& passed) const {
  constexpr int MostRoundsAtOnce = 8;
  // A step that stands still or runs backwards passes no events.
  if (events.empty() || !(from < to)) return;
  const bool loops = loop && length > 0;
  // Start one loop early: an event at the very end of a loop also lies at the start of the next.
  const double firstRound = loops ? std::floor(from / length) - 1 : 0;
  for (int round = 0; round < (loops ? MostRoundsAtOnce : 1); ++round) {
    for (const ClipEvent& event : events) {
      const double time = (firstRound + round) * length + event.time;
      const bool endsTheClip = !loops && length > 0 && event.time >= length;
      // An event at the end would be missed by a clip that stops there, as `to` is excluded. With
      // length 2, the step from 1.9 to 2 passes it, and one from 2 onwards doesn't repeat it.
      const bool isPassed = endsTheClip ? from < length && to >= length : from <= time && time < to;
      // Near the start the early round is -1, which was never played. When looping with length 2,
      // a step from 4 to 4.1 begins at round 1 and so finds the event at 2, as 1 * 2 + 2 = 4.
      if (isPassed && firstRound + round >= 0) passed.push_back(event);
    }
  }
}

}  // namespace Qel
