#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// The colours of the skill cards. The first of each list is also for an empty slot and an unknown value.
class BulletIconSettings final : public Asset {
 public:
  void Fields(FieldVisitor& f);
  const Color& GetColorByParamType(int paramType) const { return ColorAt(colorsByParamType, paramType); }
  const Color& GetColorByRarity(int rarity) const { return ColorAt(colorsByRarity, rarity); }

 private:
  static const Color& ColorAt(const std::vector<Color>& colors, int index) {
    return colors.at(index >= 0 && index < std::ssize(colors) ? index : 0);
  }

  std::vector<Color> colorsByParamType;
  std::vector<Color> colorsByRarity;
};

}  // namespace Qel
