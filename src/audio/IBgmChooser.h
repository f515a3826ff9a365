#pragma once

#include <cstdint>
#include <optional>

#include "proto/tables/Forward.h"

namespace Qel {

// A state of the game whose music depends on the gang and on the delivery mode. SoundManager asks the current state.
class IBgmChooser {
 public:
  // Returns the id of a row of BgmCatalog, or nothing to keep the current music.
  virtual std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const = 0;

 protected:
  ~IBgmChooser() = default;
};

}  // namespace Qel
