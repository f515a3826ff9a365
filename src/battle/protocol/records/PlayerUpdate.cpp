#include "battle/protocol/records/PlayerUpdate.h"

namespace Qel::Packet {
namespace {

template <class... Vectors>
bool AreFinite(const Vectors&... vectors) {
  const auto isFinite = [](const auto& vector) { return std::isfinite(glm::dot(vector, vector)); };
  return (isFinite(Unpack(vectors)) && ...);
}

}  // namespace

bool PlayerUpdate::HasOnlyFiniteNumbers() const {
  const KeyInput& input = key.OrDefault();
  return AreFinite(position, rotation, targetRotation, lookPointEulerAngles, input.screenDirection,
                   input.worldDirection, input.screenDirectionFlick, input.worldDirectionFlick, input.targetRotation,
                   input.attackRotation, input.cameraRotation) &&
         std::isfinite(input.screenDistance) && std::isfinite(input.actionRotationY);
}

}  // namespace Qel::Packet
