#pragma once

#include "engine/base/Bytes.h"
#include "engine/video/libav/Libav.h"

namespace Qel::Libav {

// Decodes the first track of one kind of a file, frame by frame. The film owns it, and the bytes. Throws FilmError.
class Track {
 public:
  Track(ByteView file, AVMediaType kind);
  Track(const Track&) = delete;
  Track& operator=(const Track&) = delete;

  bool Exists() const { return stream; }
  // Empty after the last.
  Owned<AVFrame> NextFrame();

  // In seconds from the track's start.
  double StartOf(const AVFrame& frame) const;
  double EndOf(const AVFrame& frame) const;

 private:
  static int Read(void* self, uint8_t* buffer, int size);
  static int64_t Seek(void* self, int64_t offset, int whence);

  void OpenContainer();
  void OpenDecoder();
  void FeedDecoder();

  const ByteView file;
  size_t position = 0;
  Owned<AVIOContext> reader;
  Owned<AVFormatContext> container;
  Owned<AVCodecContext> decoder;
  const AVStream* stream = nullptr;
};

}  // namespace Qel::Libav
