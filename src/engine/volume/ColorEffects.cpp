/*
 * Turns the colour effects of a volume stack into values and keywords of one material, so that a
 * single pass can apply them together. SetUpColorEffects runs a list of steps; each writes its
 * values and answers whether it is on, and the answer becomes its keyword. White balance, colour
 * adjustments and channel mixer share a step, since they multiply into one matrix.
 */
#include "engine/volume/ColorEffects.h"

#include "engine/gpu/Material.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<WhiteBalance, ColorAdjustments, ChannelMixer, SplitToning, ShadowsMidtonesHighlights,
                                 LiftGammaGain, ColorCurves, ColorLookup>
    registered;

constexpr float Percent = 0.01f;
constexpr Vec3 Brightness{0.2126f, 0.7152f, 0.0722f};  // of linear red, green and blue

Mat3 Scaling(const Vec3& factors) { return Mat3(Compose({}, {}, factors)); }

// White keeps its brightness.
Mat3 MatrixOf(const WhiteBalance& balance) {
  constexpr Vec3 StopsToAmber{0.6f, 0, -0.9f};
  constexpr Vec3 StopsToMagenta{0.3f, -0.3f, 0.3f};
  // A temperature of 100 with no tint gives 2 to the power of (0.6, 0, -0.9), about (1.52, 1,
  // 0.54); divided by its brightness of 1.08 that is (1.41, 0.93, 0.50).
  const Vec3 white = glm::exp2((StopsToAmber * *balance.temperature + StopsToMagenta * *balance.tint) * Percent);
  // At 0 the identity is returned as such, because a rounding error in the division would make
  // SetUpMatrix see a change.
  return *balance.temperature == 0 && *balance.tint == 0 ? Mat3() : Scaling(white / glm::dot(white, Brightness));
}

Mat3 MatrixOf(const ColorAdjustments& adjustments) {
  const Color& filter = *adjustments.colorFilter;
  // A default filter skips the conversion for the same reason: the product must stay exactly 1.
  const Vec3 light = (filter == Color() ? Vec3(1) : Vec3(filter.ToLinear())) * std::exp2(*adjustments.postExposure);
  // The axis is the line of greys, so turning the hue leaves greys as they are.
  const Mat3 hue = glm::mat3_cast(AngleAxis(*adjustments.hueShift, Normalized(Vec3(1))));
  const Mat3 grey = glm::outerProduct(Vec3(1), Brightness);
  // `grey` replaces a colour by its brightness. At -100 only that remains, at 0 nothing changes,
  // and at 100 the distance from grey is doubled.
  const Mat3 saturation = Mat3() + (Mat3() - grey) * (*adjustments.saturation * Percent);
  // The rightmost factor acts first: filter and exposure, then hue, then saturation.
  return saturation * hue * Scaling(light);
}

Mat3 MatrixOf(const ChannelMixer& mixer) {
  // Matrices are filled column by column, so each line here is what one input channel gives to the
  // three outputs.
  const Mat3 percents(*mixer.redOutRedIn, *mixer.greenOutRedIn, *mixer.blueOutRedIn,        //
                      *mixer.redOutGreenIn, *mixer.greenOutGreenIn, *mixer.blueOutGreenIn,  //
                      *mixer.redOutBlueIn, *mixer.greenOutBlueIn, *mixer.blueOutBlueIn);
  return percents / 100.0f;
}

// The first three effects are one matrix on linear light, and the contrast.
bool SetUpMatrix(VolumeStack& stack, Material& combined) {
  const ColorAdjustments& adjustments = stack.Get<ColorAdjustments>();
  // Read from the right: white balance, adjustments, mixer.
  const Mat3 matrix = MatrixOf(stack.Get<ChannelMixer>()) * MatrixOf(adjustments) * MatrixOf(stack.Get<WhiteBalance>());
  combined.Set("_ColorMatrix", Mat4(matrix));
  combined.Set("_Contrast", 1 + *adjustments.contrast * Percent);
  return matrix != Mat3() || *adjustments.contrast != 0;
}

bool SetUpSplitToning(VolumeStack& stack, Material& combined) {
  const SplitToning* toning = stack.Find<SplitToning>();
  if (!toning) return false;
  // The balance travels in the alpha, as -1 to 1.
  combined.Set("_SplitShadows", toning->shadows.Value().WithAlpha(*toning->balance * Percent));
  combined.Set("_SplitHighlights", *toning->highlights);
  return true;
}

// Adds the offset in w to each part and stops at 0: (1, 0.5, 1, -0.6) becomes (0.4, 0, 0.4).
Vec3 Factor(const Vec4& term) { return glm::max(Vec3(term) + term.w, 0.0f); }

bool SetUpTones(VolumeStack& stack, Material& combined) {
  const ShadowsMidtonesHighlights* tones = stack.Find<ShadowsMidtonesHighlights>();
  if (!tones) return false;
  combined.Set("_Shadows", Factor(*tones->shadows));
  combined.Set("_Midtones", Factor(*tones->midtones));
  combined.Set("_Highlights", Factor(*tones->highlights));
  return true;
}

bool SetUpLiftGammaGain(VolumeStack& stack, Material& combined) {
  constexpr float LeastGamma = 0.01f;
  const LiftGammaGain* terms = stack.Find<LiftGammaGain>();
  if (!terms) return false;
  // The default term gives a factor of 1, which must mean a lift of 0.
  combined.Set("_Lift", Factor(*terms->lift) - 1.0f);
  // The floor prevents a division by zero and keeps the inverse at 100 or less.
  combined.Set("_InverseGamma", 1.0f / glm::max(Factor(*terms->gamma), LeastGamma));
  combined.Set("_Gain", Factor(*terms->gain));
  return true;
}

bool SetUpCurves(VolumeStack& stack, Material& combined) {
  constexpr int Steps = 64;
  const ColorCurves* curves = stack.Find<ColorCurves>();
  if (!curves) return false;
  const auto through = [](const Curve& curve, float value) {
    return curve.keys.empty() ? value : curve.Evaluate(value);
  };
  std::array<Color32, Steps> table;
  for (int i = 0; i < Steps; ++i) {
    // Dividing by 63 rather than 64 makes the first and last entries stand for exactly 0 and 1.
    const float value = through(*curves->master, i / (Steps - 1.0f));
    table[i] =
        Color32::From({through(*curves->red, value), through(*curves->green, value), through(*curves->blue, value)});
  }
  // The texture is made once for a material; later calls only overwrite its contents.
  if (!combined.GetTexture("_Curves")) combined.Set("_Curves", MakeAsset<Texture>(TextureDescription{{Steps, 1}}));
  combined.GetTexture("_Curves")->Write({}, {Steps, 1},
                                        {reinterpret_cast<const uint8_t*>(table.data()), sizeof(table)});
  return true;
}

bool SetUpLookup(VolumeStack& stack, Material& combined) {
  const ColorLookup& lookup = stack.Get<ColorLookup>();
  combined.Set("_Lookup", *lookup.texture);
  combined.Set("_LookupContribution", *lookup.contribution);
  const Vec2Int size = *lookup.texture ? lookup.texture.Value()->Size() : Vec2Int();
  // A missing texture counts as 0 by 0 and so turns the lookup off. 1024 by 32 fits, as 32 * 32 is
  // 1024; 1024 by 16 does not.
  return *lookup.contribution > 0 && size.y > 1 && size.x == size.y * size.y;
}

}  // namespace

bool SetUpColorEffects(VolumeStack& stack, Material& combined) {
  static const std::pair<std::string, bool (*)(VolumeStack&, Material&)> steps[] = {
      {"COLOR_MATRIX", &SetUpMatrix}, {"SPLIT_TONING", &SetUpSplitToning},
      {"TONES", &SetUpTones},         {"LIFT_GAMMA_GAIN", &SetUpLiftGammaGain},
      {"CURVES", &SetUpCurves},       {"LOOKUP", &SetUpLookup}};
  bool any = false;
  for (const auto& [keyword, setUp] : steps) {
    // Each step must run even when an earlier one was on, or its keyword would keep the state of
    // the last call.
    const bool on = setUp(stack, combined);
    combined.SetKeyword(keyword, on);
    any = any || on;
  }
  return any;
}

}  // namespace Qel
