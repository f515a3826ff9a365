/*
 * Decodes one stream of a film held in memory. The constructor opens the container, picks the
 * stream and starts its decoder; NextFrame then pulls frames and feeds packets whenever the
 * decoder runs dry. libav gets its bytes through Read and Seek, which share `position`. Each Track
 * has its own container and position, so sound and pictures can be read independently.
 */
#include "engine/video/libav/Track.h"

#include <algorithm>
#include <span>

#include "engine/video/Film.h"

namespace Qel::Libav {
namespace {

// A film comes from the network, and libav reads hundreds of formats, some of which name further files to open.
constexpr const char* Containers = "mov,matroska";
constexpr const char* Codecs = "h264,vp8,vp9,aac,opus,vorbis";
constexpr const char* NoProtocol = "none";
// A limit on the area, not on each side: 2304 x 4096 passes as well.
constexpr int64_t MostPixels = 4096 * 2304;
constexpr int ReadSize = 32 << 10;

}  // namespace

Track::Track(ByteView file, AVMediaType kind) : file(file) {
  OpenContainer();
  for (AVStream* candidate : std::span(container->streams, container->nb_streams)) {
    if (!stream && candidate->codecpar->codec_type == kind) {
      stream = candidate;
    } else {
      // The demuxer can then skip the packets of streams that nobody decodes.
      candidate->discard = AVDISCARD_ALL;
    }
  }
  if (stream) OpenDecoder();
}

void Track::OpenContainer() {
  // It must come from av_malloc, because libav may free and replace it; hence Free releases
  // `reader->buffer`, not this pointer.
  auto* buffer = static_cast<uint8_t*>(av_malloc(ReadSize));
  // The reader keeps `this`, so a Track must not change its address.
  reader = Take(avio_alloc_context(buffer, ReadSize, /*write_flag=*/false, this, Read, nullptr, Seek));

  AVFormatContext* opening = Take(avformat_alloc_context()).release();  // avformat_open_input frees it on failure
  opening->pb = reader.get();
  // The context frees these strings with itself, so each needs a copy of its own.
  opening->format_whitelist = av_strdup(Containers);
  opening->codec_whitelist = av_strdup(Codecs);
  opening->protocol_whitelist = av_strdup(NoProtocol);
  Check(avformat_open_input(&opening, "", nullptr, nullptr), "opening the film");
  container.reset(opening);
}

void Track::OpenDecoder() {
  const AVCodec* codec = avcodec_find_decoder(stream->codecpar->codec_id);
  if (!codec) throw FilmError("the film's encoding is unknown");
  decoder = Take(avcodec_alloc_context3(codec));
  Check(avcodec_parameters_to_context(decoder.get(), stream->codecpar), "reading the film's encoding");
  decoder->codec_whitelist = av_strdup(Codecs);
  decoder->max_pixels = MostPixels;
  decoder->pkt_timebase = stream->time_base;
  Check(avcodec_open2(decoder.get(), codec, nullptr), "starting the decoder");
}

// Returns null at the end. It needs a track whose stream was found, since there is no decoder
// otherwise.
Owned<AVFrame> Track::NextFrame() {
  Owned<AVFrame> frame = Take(av_frame_alloc());
  int result = 0;
  while ((result = avcodec_receive_frame(decoder.get(), frame.get())) == AVERROR(EAGAIN)) FeedDecoder();
  if (result == AVERROR_EOF) return nullptr;
  Check(result, "decoding the film");
  return frame;
}

void Track::FeedDecoder() {
  const Owned<AVPacket> packet = Take(av_packet_alloc());
  const int result = av_read_frame(container.get(), packet.get());
  if (result == AVERROR_EOF) {
    // A null packet makes the decoder hand out the frames it still holds, before it reports the
    // end.
    Check(avcodec_send_packet(decoder.get(), nullptr), "ending the film");
    return;
  }
  Check(result, "reading the film");
  // Other packets are dropped; NextFrame just asks again.
  if (packet->stream_index == stream->index)
    Check(avcodec_send_packet(decoder.get(), packet.get()), "decoding the film");
}

// Counts from the stream's start: with a time base of 1/90000 and a start of 900, timestamp 4500
// is 0.04 seconds. A missing time counts as 0.
double Track::StartOf(const AVFrame& frame) const {
  const auto ticks = [](int64_t time) { return time == AV_NOPTS_VALUE ? 0.0 : static_cast<double>(time); };
  return (ticks(frame.best_effort_timestamp) - ticks(stream->start_time)) * av_q2d(stream->time_base);
}

double Track::EndOf(const AVFrame& frame) const {
  return StartOf(frame) + static_cast<double>(frame.pkt_duration) * av_q2d(stream->time_base);
}

int Track::Read(void* self, uint8_t* buffer, int size) {
  Track& track = *static_cast<Track*>(self);
  const size_t count = std::min<size_t>(size, track.file.size() - track.position);
  if (count == 0) return AVERROR_EOF;
  std::ranges::copy(track.file.subspan(track.position, count), buffer);
  track.position += count;
  return static_cast<int>(count);
}

int64_t Track::Seek(void* self, int64_t offset, int whence) {
  Track& track = *static_cast<Track*>(self);
  const int64_t size = std::ssize(track.file);
  if (whence == AVSEEK_SIZE) return size;
  // The end itself is allowed, but nothing beyond it, or the subtraction in Read would wrap
  // around.
  if (whence != SEEK_SET || offset < 0 || offset > size) return AVERROR(EINVAL);
  track.position = offset;
  return offset;
}

}  // namespace Qel::Libav
