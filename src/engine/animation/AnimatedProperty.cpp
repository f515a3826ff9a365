/*
 * Finds the place in a scene object that an animation track writes to, and moves values in and out
 * of it. The constructor resolves the track's property text once: a capital first letter leads to
 * a component, anything else to the object's own pose or active flag. Blended values travel as
 * four floats through Read and Write, switched ones as JSON through ReadSwitched and
 * WriteSwitched. Fields made of floats are copied directly when blended, while other types go
 * through their JSON form. The object and the component are checked at each use, as either may
 * have gone since.
 */
#include "engine/animation/AnimatedProperty.h"

#include <cstring>

#include "engine/animation/IAnimatedFields.h"

namespace Qel {
namespace {

// Removes the text up to the next dot from the front, and returns it.
std::string_view TakeName(std::string_view& dotted) {
  const std::string_view name = dotted.substr(0, dotted.find('.'));
  // The last name has no dot behind it, hence the cap: "a.b" leaves "b", and "b" leaves nothing.
  dotted.remove_prefix(std::min(dotted.size(), name.size() + 1));
  return name;
}

// Returns the index of a vector's or colour's component, or -1 if `name` is not one.
int LaneNamed(std::string_view name) {
  // Both spellings share their lanes through the remainder: "g" is found at 5 and gives 1, as "y"
  // does. Without the size check, find would also accept "xy", and empty text at 0.
  const size_t found = name.size() == 1 ? std::string_view("xyzwrgba").find(name) : std::string_view::npos;
  return found == std::string_view::npos ? -1 : static_cast<int>(found % 4);
}

// How many floats a field of this type is made of; 0 if it is made of anything else.
int FloatsIn(const FieldType* type) {
  if (type == &FieldTypeOf<float>) return 1;
  if (type == &FieldTypeOf<Vec2>) return 2;
  if (type == &FieldTypeOf<Vec3>) return 3;
  return type == &FieldTypeOf<Vec4> || type == &FieldTypeOf<Color> || type == &FieldTypeOf<Rect> ? 4 : 0;
}

// Lists of weights, such as those of blend shapes, grow when an index is first used.
void MakeRoomFor(FieldPlace list, std::string_view indexText) {
  if (list.type != &FieldTypeOf<std::vector<float>>) return;
  // The 8-bit type bounds the list: whatever index a clip names, it doesn't grow past 256 weights
  // here.
  uint8_t index = 0;
  std::from_chars(indexText.data(), indexText.data() + indexText.size(), index);
  auto& weights = *static_cast<std::vector<float>*>(list.field);
  if (index >= weights.size()) weights.resize(index + 1);
}

// Wraps the value as the only key of a track, at time 0, and samples it there. So a field's stored
// form is understood just as a clip's keys are: 5 becomes [[0, 5]]. Null gives an empty vector.
Vec4 LanesFromJson(const Json& json) {
  const Json key = Json::Array{0, json};
  return json.IsNull() ? Vec4() : Keyframes(Json::Array(1, key), 1).At(0);
}

Json LanesToJson(const Vec4& value, int laneCount) {
  if (laneCount == 1) return value.x;
  Json::Array numbers;
  for (int lane = 0; lane < laneCount; ++lane) numbers.emplace_back(value[lane]);
  return numbers;
}

}  // namespace

AnimatedProperty::AnimatedProperty(SceneObject& object, const AnimationClip::Track& track)
    : object(&object),
      laneCount(track.keyframes.LaneCount()),
      isSwitched(track.keyframes.IsSwitched()),
      name(track.property) {
  const bool namesAComponent = !track.property.empty() && std::isupper(static_cast<uint8_t>(track.property[0]));
  namesAComponent ? BindField(track.property) : BindPose(track.property);
  const bool isSwitch = kind == Kind::Active || kind == Kind::Enabled;
  // A field may take either sort of value, so only the fixed kinds are checked: a position needs
  // blended keys, "active" needs switched ones.
  if (kind != Kind::Field && isSwitch != isSwitched) throw std::runtime_error("the values don't fit the property");
}

void AnimatedProperty::BindPose(std::string_view property) {
  const std::string_view part = TakeName(property);
  // TakeName has left only what follows the dot: "position.y" gives lane 1. With nothing left the
  // lane is -1, which stands for the whole value.
  lane = LaneNamed(property);
  const bool isWhole = property.empty();
  if (part == "position" && (isWhole || lane >= 0)) {
    kind = Kind::Position;
  } else if (part == "scale" && (isWhole || lane >= 0)) {
    kind = Kind::Scale;
  } else if (part == "rotation" && isWhole) {
    kind = Kind::Rotation;
  } else if (part == "active" && isWhole) {
    kind = Kind::Active;
  } else {
    throw std::runtime_error("objects have no such property");
  }
}

void AnimatedProperty::BindField(std::string_view property) {
  const std::string_view className = TakeName(property);
  for (const Ref<Component>& candidate : object->GetAll<Component>()) {
    // If the object has several components of this class, the first one is taken.
    if (!component && candidate->Class().name == className) component = candidate;
  }
  if (!component) throw std::runtime_error("the object has no such component");
  if (property == "enabled") {
    kind = Kind::Enabled;
    return;
  }
  watcher = dynamic_cast<IAnimatedFields*>(component.Get());
  FieldPlace place = outermost = AnyRecord(*component).Member(TakeName(property));
  // Walks inwards until the text is used up or names a lane. "Light.color.g" would end at the
  // colour with lane 1, while "Mesh.weights.3" would record the member "3". A lane must lie within
  // the field's floats, so "z" of a Vec2 is looked up as a member instead.
  while (place.field && !property.empty()) {
    if (const int named = LaneNamed(property); named >= 0 && named < FloatsIn(place.type)) {
      lane = named;
      return;
    }
    members.emplace_back(TakeName(property));
    // Has to come before the lookup, which can't find an element that the list doesn't have yet.
    MakeRoomFor(place, members.back());
    place = place.type->member(place.field, members.back());
  }
  if (!place.field) throw std::runtime_error("the component has no such field");
}

// The result is empty once the component has gone or a member on the way is no longer found.
// Callers must check its field before using its type.
FieldPlace AnimatedProperty::Place() const {
  FieldPlace place = component ? outermost : FieldPlace();
  for (const std::string& member : members) {
    if (place.field) place = place.type->member(place.field, member);
  }
  return place;
}

Vec4 AnimatedProperty::ReadWhole() const {
  if (!object) return {};
  if (kind == Kind::Position) return {object->LocalPosition(), 0};
  if (kind == Kind::Rotation) return ToLanes(object->LocalRotation());
  if (kind == Kind::Scale) return {object->LocalScale(), 0};

  const FieldPlace place = Place();
  if (!place.field) return {};
  const int floats = FloatsIn(place.type);
  if (floats == 0) return LanesFromJson(place.type->write(place.field, FieldWriter()));
  Vec4 value;
  std::memcpy(&value.x, place.field, floats * sizeof(float));
  return value;
}

// A single component is handed out in x, which is where Write looks for it.
Vec4 AnimatedProperty::Read() const { return lane < 0 ? ReadWhole() : Vec4(ReadWhole()[lane]); }

void AnimatedProperty::Write(const Vec4& value) const {
  SceneObject* target = object.Get();
  if (!target) return;
  if (kind == Kind::Rotation) return target->SetLocalRotation(RotationFromLanes(value));

  Vec4 whole = value;
  // The other lanes are read first and written back as they were: setting y of (1, 2, 3) to 5
  // writes (1, 5, 3).
  if (lane >= 0) {
    whole = ReadWhole();
    whole[lane] = value.x;
  }
  if (kind == Kind::Position) return target->SetLocalPosition(whole);
  if (kind == Kind::Scale) return target->SetLocalScale(whole);
  WriteField(whole);
}

void AnimatedProperty::WriteField(const Vec4& value) const {
  const FieldPlace place = Place();
  if (!place.field) return;
  const size_t bytes = FloatsIn(place.type) * sizeof(float);
  // No bytes means a type that isn't made of floats. Blending gives whole numbers a fraction, so
  // an int is rounded: 2.6 is stored as 3.
  if (bytes == 0) {
    return WriteThroughJson(place, LanesToJson(place.type == &FieldTypeOf<int> ? glm::round(value) : value, laneCount),
                            {});
  }
  if (std::memcmp(place.field, &value.x, bytes) == 0) return;
  std::memcpy(place.field, &value.x, bytes);
  // The plain pointer may be used here, as Place has found a field only if the component still
  // exists.
  if (watcher) watcher->OnFieldAnimated();
}

Json AnimatedProperty::ReadSwitched() const {
  if (kind == Kind::Active) return object && object->IsActiveSelf();
  if (kind == Kind::Enabled) return component && component->IsEnabled();
  const FieldPlace place = Place();
  return place.field ? place.type->write(place.field, FieldWriter()) : Json();
}

void AnimatedProperty::WriteSwitched(const Json& value, const FieldReader::AssetFinder& findAsset) const {
  if (kind == Kind::Active && object) return object->SetActive(value.AsBool());
  if (kind == Kind::Enabled && component) return component->SetEnabled(value.AsBool());
  if (const FieldPlace place = Place(); place.field) WriteThroughJson(place, value, findAsset);
}

void AnimatedProperty::WriteThroughJson(FieldPlace place, const Json& value,
                                        const FieldReader::AssetFinder& findAsset) const {
  const Json before = place.type->write(place.field, FieldWriter());
  if (before == value) return;
  FieldReader reader({}, findAsset);
  place.type->read(place.field, value, reader);
  // Compares again after reading, as the field may not have taken the value as given. The watcher
  // hears only of a real change.
  if (watcher && place.type->write(place.field, FieldWriter()) != before) watcher->OnFieldAnimated();
}

}  // namespace Qel
