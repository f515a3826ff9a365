/*
 * Checks the Wav and Ogg decoders for exact length and sample values, and that cut or altered
 * files end in a SoundError.
 */
#include <cmath>

#include <gmock/gmock.h>

#include "engine/base/Math.h"
#include "engine/sound/formats/Ogg.h"
#include "engine/sound/formats/Wav.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

using namespace std::string_literals;

// Mono at 8000 Hz with 24 bits, behind a chunk of odd length that means nothing to us.
const std::string SmallWav =
    "RIFF\0\0\0\0WAVE"
    "LIST\1\0\0\0x\0"
    "fmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\xc0\x5d\0\0\3\0\x18\0"
    "data\6\0\0\0\x99\x34\x12\0\xfe\xff"s;

TEST(WavTest, SkipsOtherChunksAndKeepsTheHighestBits) {
  const Waveform waveform = DecodeWav(AsBytes(SmallWav));
  EXPECT_EQ(waveform.rate, 8000);
  // Of 24 bits the upper 16 are kept: the bytes 99 34 12 make 0x123499 and give 0x1234; 00 fe ff
  // gives 0xfffe, which is -2.
  EXPECT_THAT(waveform.samples, testing::ElementsAre(0x1234, -2));
}

TEST(WavTest, RefusesWhatItCannotPlay) {
  for (size_t size = 0; size < SmallWav.size(); ++size) {
    EXPECT_THROW(DecodeWav(AsBytes(SmallWav).first(size)), SoundError) << size;
  }
  // Rate points at the second byte of the field: 0x1f40 becomes 0x0040, so it is a rate of 64 Hz
  // that is refused.
  enum Offset { Encoding = 30, Channels = 32, Rate = 35, Bits = 44, DataSize = 50 };
  const std::pair<Offset, char> changes[] = {{Encoding, 3}, {Channels, 0}, {Rate, 0}, {Bits, 0}, {DataSize, 0}};
  for (const auto& [offset, value] : changes) {
    std::string changed = SmallWav;
    changed[offset] = value;
    EXPECT_THROW(DecodeWav(AsBytes(changed)), SoundError) << offset;
  }
}

Bytes Tone() { return *ReadFile(Folders::Program() / "test-tone.ogg"); }

TEST(OggTest, KeepsTheLengthAndThePhase) {
  const Waveform waveform = DecodeOgg(Tone());
  ASSERT_EQ(waveform.FrameCount(), 24'000);
  // The edges are left out. The tone has half the full amplitude, and its first sample is already
  // one step into the sine, hence i + 1.
  for (int i = 1000; i < 23'000; ++i) {
    ASSERT_NEAR(waveform.samples[i] / 32768.0, std::sin(2 * Pi * 440 * (i + 1) / 48'000) / 2, 0.025) << i;
  }
}

TEST(OggTest, RefusesAFileThatIsCutOrDamaged) {
  const Bytes whole = Tone();
  for (size_t place = 0; place < whole.size(); place += 97) {
    EXPECT_THROW(DecodeOgg(ByteView(whole).first(place)), SoundError) << place;
    Bytes damaged = whole;
    damaged[place] ^= 1;
    EXPECT_THROW(DecodeOgg(damaged), SoundError) << place;
  }
}

}  // namespace
}  // namespace Qel
