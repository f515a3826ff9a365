#include <algorithm>

#include "engine/video/Film.h"
#include "engine/video/libav/Track.h"

namespace Qel {
namespace Libav {
namespace {

constexpr double LongestSeconds = 15 * 60;
constexpr Color32 Black{0, 0, 0, 255};
constexpr int FixedOne = 1 << 16;

// The largest size with the picture's aspect ratio that fits `room`. A side that falls short only by rounding fills it.
Vec2Int Fitted(Vec2Int picture, Vec2Int room) {
  const Vec2 scales = Vec2(room) / Vec2(picture);
  return glm::clamp(Vec2Int(glm::ceil(Vec2(picture) * std::min(scales.x, scales.y))), Vec2Int(1), room);
}

Owned<SwrContext> ResamplerFor(AVFrame& frame) {
  AVChannelLayout output{};
  av_channel_layout_default(&output, MixChannels);
  SwrContext* made = nullptr;
  Check(swr_alloc_set_opts2(&made, &output, AV_SAMPLE_FMT_S16, MixRate, &frame.ch_layout,
                            static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr),
        "converting the sound");
  return Take(made);
}

// Without a frame, it appends what the resampler still holds. A change of the sound's format is an error.
void AppendResampled(SwrContext& resampler, const AVFrame* frame, Waveform& sound) {
  const Owned<AVFrame> output = Take(av_frame_alloc());
  output->format = AV_SAMPLE_FMT_S16;
  output->sample_rate = MixRate;
  av_channel_layout_default(&output->ch_layout, MixChannels);
  Check(swr_convert_frame(&resampler, output.get(), frame), "converting the sound");

  const auto* samples = reinterpret_cast<const int16_t*>(output->data[0]);
  sound.samples.insert(sound.samples.end(), samples, samples + output->nb_samples * MixChannels);
  if (sound.samples.size() > Waveform::MaxSamples) throw FilmError("the film's sound is too long");
}

// A Film decoded by libav. It always holds the picture after the one that was last returned.
class LibavFilm final : public Film {
 public:
  explicit LibavFilm(Bytes bytes) : file(std::move(bytes)), pictures(file, AVMEDIA_TYPE_VIDEO) {
    if (pictures.Exists()) ReadAhead();
    if (!coming) throw FilmError("the film has no picture");
  }

  std::optional<Waveform> DecodeSound() override {
    Track track(file, AVMEDIA_TYPE_AUDIO);
    Owned<AVFrame> frame = track.Exists() ? track.NextFrame() : nullptr;
    if (!frame) return std::nullopt;

    const Owned<SwrContext> resampler = ResamplerFor(*frame);
    Waveform sound{.rate = MixRate, .channels = MixChannels};
    for (; frame; frame = track.NextFrame()) AppendResampled(*resampler, frame.get(), sound);
    AppendResampled(*resampler, nullptr, sound);
    return sound;
  }

  std::optional<Image> PictureAt(double seconds, Vec2Int size) override {
    Owned<AVFrame> due;
    while (coming && (!std::exchange(hasBegun, true) || pictures.StartOf(*coming) <= seconds)) {
      due = std::move(coming);
      ReadAhead();
    }
    return due ? std::optional(ToImage(*due, size)) : std::nullopt;
  }

  bool IsOverAt(double seconds) const override { return !coming && seconds >= end; }

 private:
  void ReadAhead() {
    coming = pictures.NextFrame();
    if (coming) end = std::max({end, pictures.StartOf(*coming), pictures.EndOf(*coming)});
    if (!(end <= LongestSeconds)) throw FilmError("the film is too long");
  }

  // Converts into a frame allocated by libav, because its fast paths write beyond the end of a row.
  Owned<AVFrame> ToRgba(const AVFrame& frame, Vec2Int size) {
    scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height,
                                      static_cast<AVPixelFormat>(frame.format), size.x, size.y, AV_PIX_FMT_RGBA,
                                      SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!scaler) throw FilmError("the film's pictures can't be converted");
    const int* matrix = sws_getCoefficients(frame.colorspace);
    sws_setColorspaceDetails(scaler.get(), matrix, frame.color_range == AVCOL_RANGE_JPEG, matrix, /*dstRange=*/true, 0,
                             FixedOne, FixedOne);

    Owned<AVFrame> rgba = Take(av_frame_alloc());
    rgba->format = AV_PIX_FMT_RGBA;
    rgba->width = size.x;
    rgba->height = size.y;
    Check(av_frame_get_buffer(rgba.get(), 0), "converting a picture");
    Check(sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rgba->data, rgba->linesize),
          "converting a picture");
    return rgba;
  }

  Image ToImage(const AVFrame& frame, Vec2Int size) {
    const Vec2Int fitted = Fitted({frame.width, frame.height}, size);
    const Vec2Int corner = (size - fitted) / 2;
    const Owned<AVFrame> rgba = ToRgba(frame, fitted);
    Image image = Image::Filled(size, Black);
    for (int row = 0; row < fitted.y; ++row) {  // libav counts from the top
      const auto* pixels = reinterpret_cast<const Color32*>(rgba->data[0] + row * rgba->linesize[0]);
      std::copy_n(pixels, fitted.x, &image.At(corner.x, corner.y + fitted.y - 1 - row));
    }
    return image;
  }

  const Bytes file;
  Track pictures;
  Owned<AVFrame> coming;
  Owned<SwsContext> scaler;
  double end = 0;  // the end time of the pictures read so far
  bool hasBegun = false;
};

}  // namespace
}  // namespace Libav

void QelOpenFilm(Bytes& file, std::shared_ptr<Film>& film) {
  av_log_set_level(AV_LOG_QUIET);  // failures are thrown instead
  film = std::make_shared<Libav::LibavFilm>(std::move(file));
}

}  // namespace Qel
