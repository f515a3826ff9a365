#pragma once

#include "engine/scene/Template.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// Adds to a fixture: objects from the text of their components.
template <class Base>
class WithEffects : public Base {
 protected:
  Ref<SceneObject> Make(std::string_view components, const Vec3& position = {}) {
    return Instantiate(Base::ParseTemplate(fmt::format(R"({{"components": {{{}}}}})", components)), position, {});
  }
};

}  // namespace Qel
