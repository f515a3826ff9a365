#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// The colours of the skill cards, by their main parameter. The first is also for an empty slot and an unknown value.
class BulletIconSettings final : public Asset {
 public:
  void Fields(FieldVisitor& f);
  const Color& GetColorByParamType(int paramType) const {
    return colorsByParamType.at(paramType >= 0 && paramType < std::ssize(colorsByParamType) ? paramType : 0);
  }

 private:
  std::vector<Color> colorsByParamType;
};

}  // namespace Qel
