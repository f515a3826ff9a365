/*
 * Turns libav's negative results into a FilmError that names the failed step and libav's reason.
 */
#include "engine/video/libav/Libav.h"

#include <fmt/format.h>

#include "engine/video/Film.h"

namespace Qel::Libav {

int Check(int result, std::string_view doing) {
  if (result >= 0) return result;
  char reason[AV_ERROR_MAX_STRING_SIZE] = {};
  av_strerror(result, reason, sizeof reason);
  throw FilmError(fmt::format("{}: {}", doing, reason));
}

}  // namespace Qel::Libav
