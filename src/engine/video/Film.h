#pragma once

#include <memory>
#include <optional>
#include <stdexcept>

#include "engine/base/Bytes.h"
#include "engine/gpu/Image.h"
#include "engine/sound/Waveform.h"

namespace Qel {

// Thrown if a film's data is invalid, or no decoder is available for it.
struct FilmError : std::runtime_error {
  using runtime_error::runtime_error;
};

// An MP4 or WebM file in memory, read from its start to its end. No Object: any one thread at a time may use it.
// All its functions throw FilmError.
class Film {
 public:
  static std::shared_ptr<Film> Open(Bytes file);
  virtual ~Film() = default;

  // Its first sound track, whole; nothing if it is silent.
  virtual std::optional<Waveform> DecodeSound() = 0;
  // Goes on to the picture that is due at this time, and fits it into `size`, with black beside it. Nothing if that
  // is still the picture of the last call.
  virtual std::optional<Image> PictureAt(double seconds, Vec2Int size) = 0;
  // Whether the last picture has had its time by then.
  virtual bool IsOverAt(double seconds) const = 0;
};

// What the decoder's module offers.
extern "C" void QelOpenFilm(Bytes& file, std::shared_ptr<Film>& film);

}  // namespace Qel
