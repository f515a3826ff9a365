#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/InlineAsset.h"
#include "engine/object/Own.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class PlayableDirector;

// A stretch of time on a track. A kind of track may have a kind of clip of its own, with more fields.
struct TimelineClip {
  virtual ~TimelineClip() = default;
  virtual void Fields(FieldVisitor& f);
  // Derives what the file has left out.
  virtual void AfterRead() {}

  double End() const { return start + duration; }

  double start = 0;
  double duration = 0;
};

// A point of time on a track. When it is passed, the IMarkerReceivers on the track's object hear of it.
struct TimelineMarker {
  virtual ~TimelineMarker() = default;
  virtual void Fields(FieldVisitor& f);
  virtual void Notify(PlayableDirector& director, SceneObject& bound) const;

  double time = 0;
  bool retroactive = false;  // also when the play starts behind it, or jumps over it
  bool once = false;         // once in a play, however often that loops
};

class IMarkerReceiver {
 public:
  virtual void OnMarker(const TimelineMarker& marker, PlayableDirector& director) = 0;

 protected:
  ~IMarkerReceiver() = default;
};

// What one track does to one object during one play. The director owns it, from the first evaluation to Stop.
class TrackPlayer : public Object {
 public:
  virtual void Evaluate(double time) = 0;
  // The play has run forwards from `from` up to, but without, `to`, and is evaluated.
  virtual void Pass(double /*from*/, double /*to*/) {}
};

// One row of a timeline. As it is, it only carries markers; RegisteredTrack makes other kinds known.
class TimelineTrack {
 public:
  virtual ~TimelineTrack() = default;
  void Fields(FieldVisitor& f);
  virtual std::unique_ptr<TimelineClip> NewClip() const { return std::make_unique<TimelineClip>(); }
  // Empty for a track that does nothing between its markers.
  virtual Own<TrackPlayer> NewPlayer(PlayableDirector& /*director*/, SceneObject& /*bound*/) const { return {}; }

  std::string name;          // by which code binds it
  std::string target = ".";  // the object that it is bound to until then, from the director's; empty for none
  std::vector<std::unique_ptr<TimelineClip>> clips;      // by their start
  std::vector<std::unique_ptr<TimelineMarker>> markers;  // by their time
};

// A .timeline file: tracks with clips and markers, which a PlayableDirector plays. See docs/animation.md.
class Timeline : public Asset {
 public:
  // An invalid track, clip or marker is logged and skipped.
  static AssetRef<Timeline> FromJson(const Json& json, FieldReader& reader);

  double duration = 0;  // up to the last clip's end or the last marker, unless it says another
  std::vector<std::unique_ptr<TimelineTrack>> tracks;
};

template <>
struct FieldKind<AssetRef<Timeline>> : InlineAssetKind<Timeline> {};

void RegisterTimelinePart(std::string name, std::unique_ptr<TimelineTrack> (*make)());
void RegisterTimelinePart(std::string name, std::unique_ptr<TimelineMarker> (*make)());

// Lets timelines say `"type": "T"` of a track: `const RegisteredTrack<LoopTrack> registered;`
template <class T>
struct RegisteredTrack {
  RegisteredTrack() {
    RegisterTimelinePart(TypeName(typeid(T)), []() -> std::unique_ptr<TimelineTrack> { return std::make_unique<T>(); });
  }
};

// The same for a marker.
template <class T>
struct RegisteredMarker {
  RegisteredMarker() {
    RegisterTimelinePart(TypeName(typeid(T)),
                         []() -> std::unique_ptr<TimelineMarker> { return std::make_unique<T>(); });
  }
};

}  // namespace Qel
