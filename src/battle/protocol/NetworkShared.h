#pragma once

#include <cstdint>

#include "engine/scene/Component.h"

namespace Qel {

// The base of every replicated object of a battle. Offline, the server's and the client's copy of one object stand
// in the same scene with the same id.
class NetworkShared : public Component {
 public:
  // What all messages name it by. The server counts from 1; 0 is no object.
  int32_t GetObjectId() const { return objectId; }
  void SetObjectId(int32_t id) { objectId = id; }

  virtual bool IsServerObject() const { return false; }

 private:
  int32_t objectId = 0;
};

}  // namespace Qel
