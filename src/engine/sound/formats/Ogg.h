#pragma once

#include "engine/base/Bytes.h"
#include "engine/sound/Waveform.h"

namespace Qel {

// Reads one stream of Ogg Vorbis. Throws SoundError, also for a file with a piece missing.
Waveform DecodeOgg(ByteView file);

}  // namespace Qel
