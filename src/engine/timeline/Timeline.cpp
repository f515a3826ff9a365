/*
 * Builds timelines from JSON, with the help of two tables that map a type's name to the function
 * that makes such a track or marker. FromJson has ReadTrack make and fill one track at a time,
 * with its clips and markers in order of time, and then works out how long the whole lasts. A kind
 * must be registered before a timeline that names it is read.
 */
#include "engine/timeline/Timeline.h"

#include "engine/base/Hash.h"

namespace Qel {
namespace {

template <class Part>
TextMap<std::unique_ptr<Part> (*)()>& Makers() {
  // A static within the function exists by the first call, so that registrations from static
  // objects in other source files don't depend on the order of initialisation.
  static TextMap<std::unique_ptr<Part> (*)()> makers;
  return makers;
}

template <class Part>
std::unique_ptr<Part> NewPart(const Json& json) {
  const std::string& type = json.At("type").AsText();
  const auto found = Makers<Part>().find(type);
  if (found == Makers<Part>().end()) throw JsonError("unknown type '" + type + "'");
  return found->second();
}

// Calls `read` for each element of the list `name`, if there is one. An exception skips only that element.
void ReadEach(const Json& json, std::string_view name, FieldReader& reader,
              const std::function<void(const Json&)>& read) {
  const Json* list = json.Find(name);
  if (!list) return;
  const Json::Array& elements = list->AsArray();
  // The path names the element by its index: the third clip is read within "clips.2".
  for (size_t i = 0; i < elements.size(); ++i) reader.Within(fmt::format("{}.{}", name, i), [&] { read(elements[i]); });
}

// NaN needs the test for finiteness, because it isn't less than 0 and would upset the sorting by
// time.
void ExpectTime(double seconds) {
  if (!std::isfinite(seconds) || seconds < 0) throw JsonError("a time must be 0 or more");
}

std::unique_ptr<TimelineTrack> ReadTrack(const Json& json, FieldReader& reader) {
  std::unique_ptr<TimelineTrack> track = NewPart<TimelineTrack>(json);
  reader.ReadRecord(AnyRecord(*track), json, {"type", "clips", "markers"});
  ReadEach(json, "clips", reader, [&](const Json& element) {
    // The track makes its clips, so a clip states no type of its own.
    std::unique_ptr<TimelineClip> clip = track->NewClip();
    reader.ReadRecord(AnyRecord(*clip), element);
    // Comes before the checks, so that they also cover times that it derives.
    clip->AfterRead();
    ExpectTime(clip->start);
    ExpectTime(clip->duration);
    track->clips.push_back(std::move(clip));
  });
  ReadEach(json, "markers", reader, [&](const Json& element) {
    std::unique_ptr<TimelineMarker> marker = NewPart<TimelineMarker>(element);
    reader.ReadRecord(AnyRecord(*marker), element, {"type"});
    ExpectTime(marker->time);
    track->markers.push_back(std::move(marker));
  });
  // Stable, so that clips with the same start keep the order of the file.
  std::ranges::stable_sort(track->clips, {}, &TimelineClip::start);
  std::ranges::stable_sort(track->markers, {}, &TimelineMarker::time);
  return track;
}

const AssetReader reader(".timeline", &DecodeInlineAsset<Timeline>);

}  // namespace

void RegisterTimelinePart(std::string name, std::unique_ptr<TimelineTrack> (*make)()) {
  // emplace keeps the first maker of a name, and ignores a later one.
  Makers<TimelineTrack>().emplace(std::move(name), make);
}

void RegisterTimelinePart(std::string name, std::unique_ptr<TimelineMarker> (*make)()) {
  Makers<TimelineMarker>().emplace(std::move(name), make);
}

void TimelineClip::Fields(FieldVisitor& f) {
  f("start", start);
  f("duration", duration);
}

void TimelineMarker::Fields(FieldVisitor& f) {
  f("time", time);
  f("retroactive", retroactive);
  f("once", once);
}

void TimelineMarker::Notify(PlayableDirector& director, SceneObject& bound) const {
  for (const Ref<IMarkerReceiver>& receiver : bound.GetAll<IMarkerReceiver>()) {
    if (receiver) receiver->OnMarker(*this, director);
  }
}

void TimelineTrack::Fields(FieldVisitor& f) {
  f("name", name);
  f("target", target);
}

AssetRef<Timeline> Timeline::FromJson(const Json& json, FieldReader& reader) {
  AssetRef<Timeline> timeline = MakeAsset<Timeline>();
  ReadEach(json, "tracks", reader, [&](const Json& track) { timeline->tracks.push_back(ReadTrack(track, reader)); });
  double& duration = timeline->duration;
  for (const auto& track : timeline->tracks) {
    for (const auto& clip : track->clips) duration = std::max(duration, clip->End());
    for (const auto& marker : track->markers) duration = std::max(duration, marker->time);
  }
  // A stated duration wins even if it is shorter. With a clip from 2 to 5 and a marker at 6, the
  // duration is 6, but a stated 4 makes it 4.
  if (const Json* stated = json.Find("duration")) duration = stated->AsDouble();
  // Runs outside ReadEach, so a bad duration fails the whole timeline instead of one element.
  ExpectTime(duration);
  return timeline;
}

}  // namespace Qel
