#pragma once

#include <limits>
#include <string>
#include <vector>

#include "engine/fields/Fields.h"
#include "engine/object/Own.h"

namespace Qel {

class VolumeComponent;

// A member of a VolumeComponent, whatever its type.
class AnyVolumeParameter {
 public:
  AnyVolumeParameter(const AnyVolumeParameter&) = delete;  // its owner knows where it is
  AnyVolumeParameter& operator=(const AnyVolumeParameter&) = default;

  bool overridden = false;  // only then does its volume have a say in it

 protected:
  AnyVolumeParameter(VolumeComponent* owner, const char* name);
  ~AnyVolumeParameter() = default;

  const char* name;

 private:
  friend class VolumeComponent;

  virtual void Visit(FieldVisitor& f) = 0;
  // `other` is the same member of another component. At a weight of 1 its value is taken exactly.
  virtual void BlendTowards(const AnyVolumeParameter& other, float weight) = 0;
};

// One value of an effect. Numbers, vectors and colours are blended; anything else is taken at any weight above 0.
// A file overrides the parameters that it names.
template <class T>
class VolumeParameter final : public AnyVolumeParameter {
 public:
  static constexpr bool IsNumber = std::same_as<T, float> || std::same_as<T, int>;

  VolumeParameter(VolumeComponent* owner, const char* name, T initial = {})
      : AnyVolumeParameter(owner, name), value(std::move(initial)) {}
  VolumeParameter(VolumeComponent* owner, const char* name, T initial, T min, T max = std::numeric_limits<T>::max())
    requires IsNumber
      : AnyVolumeParameter(owner, name), value(initial), min(min), max(max) {}

  const T& Value() const { return value; }
  const T& operator*() const { return value; }
  // Doesn't change `overridden`. A number is clamped to its range, and NaN is ignored.
  void Set(const T& newValue) {
    if constexpr (IsNumber) {
      if (!std::isnan(newValue)) value = static_cast<T>(std::clamp<double>(newValue, min, max));
    } else {
      value = newValue;
    }
  }
  void Override(const T& newValue) {
    Set(newValue);
    overridden = true;
  }

 private:
  void Visit(FieldVisitor& f) override { f(name, *this); }
  void BlendTowards(const AnyVolumeParameter& other, float weight) override {
    const T& goal = static_cast<const VolumeParameter&>(other).value;
    if constexpr (std::same_as<T, int>) {
      value = static_cast<int>(std::lround(std::lerp(double(value), double(goal), weight)));
    } else if constexpr (!std::same_as<T, bool> && requires { value + (goal - value) * weight; }) {
      value = weight < 1 ? Lerp(value, goal, weight) : goal;
    } else {
      value = goal;
    }
  }

  T value;
  double min = std::numeric_limits<float>::lowest();
  double max = std::numeric_limits<float>::max();
};

template <class T>
struct FieldKind<VolumeParameter<T>> {
  static void Read(VolumeParameter<T>& parameter, const Json& json, FieldReader& reader) {
    T value = *parameter;
    FieldKind<T>::Read(value, json, reader);
    parameter.Override(value);
  }
  static Json Write(const VolumeParameter<T>& parameter, const FieldWriter& writer) {
    return FieldKind<T>::Write(*parameter, writer);
  }
};

// The settings of one effect, in a profile, which owns it. The declaration is the list of its parameters:
//   struct Frost : VolumeComponent {
//     VolumeParameter<float> amount{this, "amount", 0, 0, 1};
//   };
//   const RegisteredVolumeComponents<Frost> registered;   // in a .cpp file: profiles can now name it
// The defaults are where blending starts, so they should change nothing in the picture.
class VolumeComponent : public Object {
 public:
  void Fields(FieldVisitor& f);

  // These take a component of the same class.
  void CopyFrom(const VolumeComponent& other);
  void BlendTowards(const VolumeComponent& other, float weight);

  bool active = true;  // if not, its volume has no say in this effect

 private:
  friend class AnyVolumeParameter;

  std::vector<AnyVolumeParameter*> parameters;
};

// A class of volume components. There is one of these for each, so its address tells the class.
struct VolumeComponentClass {
  template <std::derived_from<VolumeComponent> T>
  static const VolumeComponentClass& Of() {
    static const VolumeComponentClass known{[]() -> Own<VolumeComponent> { return MakeOwn<T>(); }};
    return known;
  }
  // Throws JsonError for a name that was not registered.
  static const VolumeComponentClass& Named(std::string_view name);
  void Register(std::string name) const;

  Own<VolumeComponent> (*make)();
};

template <class... T>
struct RegisteredVolumeComponents {
  RegisteredVolumeComponents() { (VolumeComponentClass::Of<T>().Register(TypeName(typeid(T))), ...); }
};

}  // namespace Qel
