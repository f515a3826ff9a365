/*
 * Translates anchors and insets between JSON and their structs. Reading accepts names and short
 * forms, while writing gives four numbers, so a value read from "Stretch" or from a single number
 * is written back in the long form.
 */
#include "engine/ui/layout/Anchors.h"

namespace Qel {
namespace {

Anchors AnchorsNamed(const std::string& name) {
  static const std::map<std::string_view, Anchors> stretching = {
      {"Stretch", {{0, 0}, {1, 1}}},       {"TopStretch", {{0, 1}, {1, 1}}},  {"MiddleStretch", {{0, 0.5}, {1, 0.5}}},
      {"BottomStretch", {{0, 0}, {1, 0}}}, {"LeftStretch", {{0, 0}, {0, 1}}}, {"CenterStretch", {{0.5, 0}, {0.5, 1}}},
      {"RightStretch", {{1, 0}, {1, 1}}}};
  if (const auto found = stretching.find(name); found != stretching.end()) return found->second;
  // Tried after the stretching names. An alignment gives a single point, with min equal to max, so
  // the rectangle stretches along neither axis: "Top" becomes (0.5, 1) for both.
  if (const auto alignment = EnumNamed<Alignment>(name)) return Anchors::At(*alignment);
  throw JsonError("there is no anchor '" + name + "'");
}

}  // namespace

void FieldKind<Anchors>::Read(Anchors& anchors, const Json& json, FieldReader&) {
  if (json.IsText()) {
    anchors = AnchorsNamed(json.AsText());
  } else {
    const Vec4 numbers = ValueFromJson<Vec4>(json);
    anchors = {{numbers.x, numbers.y}, {numbers.z, numbers.w}};
  }
}

Json FieldKind<Anchors>::Write(const Anchors& anchors, const FieldWriter&) {
  return ValueToJson(Vec4(anchors.min, anchors.max));
}

void FieldKind<Insets>::Read(Insets& insets, const Json& json, FieldReader&) {
  Vec4 sides;
  if (json.IsNumber()) {
    sides = Vec4(json.AsFloat());
  } else if (json.AsArray().size() == 2) {
    // The pair is repeated to fill left, top, right and bottom: [10, 4] becomes 10, 4, 10, 4.
    const Vec2 pair = ValueFromJson<Vec2>(json);
    sides = Vec4(pair, pair);
  } else {
    sides = ValueFromJson<Vec4>(json);
  }
  insets = {sides.x, sides.y, sides.z, sides.w};
}

Json FieldKind<Insets>::Write(const Insets& insets, const FieldWriter&) {
  return ValueToJson(Vec4(insets.left, insets.top, insets.right, insets.bottom));
}

}  // namespace Qel
