/*
 * Checks how records, curves and colours are turned into JSON and back. A record names its members
 * once, in Fields, and the same method serves writing and reading; AfterRead then brings what was
 * read into range. Misfits inside a record are logged and reported by a false result, while a
 * malformed single value throws JsonError.
 */
#include "engine/fields/Fields.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using FieldsTest = EngineTest;

enum class Quality { Low, High = 4 };

struct Sound {
  void Fields(FieldVisitor& f) { f("volume", volume); }
  void AfterRead() { volume = Clamp01(volume); }
  float volume = 0.5f;
};

struct Config {
  void Fields(FieldVisitor& f) {
    f("quality", quality);
    f("slots", slots);
    f("sound", sound);
    f("names", names);
  }
  Quality quality = Quality::Low;
  uint8_t slots = 3;
  Sound sound;
  std::vector<std::string> names;
};

TEST_F(FieldsTest, ARecordIsWrittenInTheOrderOfItsFieldsWithEnumsAsNumbers) {
  const Config config{.quality = Quality::High, .names = {"a"}};
  EXPECT_EQ(ToJson(config).ToText(), R"({"quality":4,"slots":3,"sound":{"volume":0.5},"names":["a"]})");
}

TEST_F(FieldsTest, ReadingKeepsWhatIsAbsentOrDoesNotFit) {
  Config config;
  // An unknown field is no failure, and 7 is clamped to 1 by AfterRead.
  EXPECT_TRUE(FromJson(Json::Parse(R"({"sound": {"volume": 7}, "fromAnotherVersion": 1})"), config, "config"));
  EXPECT_EQ(config.sound.volume, 1);
  // 256 exceeds a uint8_t and 1 is no list, so both members keep their values and the result is
  // false. The enum is still read, here by its name.
  EXPECT_FALSE(FromJson(Json::Parse(R"({"slots": 256, "names": 1, "quality": "High"})"), config, "config"));
  EXPECT_EQ(config.slots, 3);
  EXPECT_EQ(config.quality, Quality::High);
  EXPECT_THAT(LogText(), testing::HasSubstr("config: slots: the number is out of range"));
  EXPECT_FALSE(FromJson(Json::Parse("[]"), config, "config"));
}

TEST_F(FieldsTest, CurvesInEachOfTheirForms) {
  const std::tuple<std::string_view, float, float> cases[] = {
      {"[]", 1, 0},
      {"3", -5, 3},
      {"[[0, 0], [2, 10], [4, 0]]", 0.5f, 2.5f},
      {"[[0, 0], [2, 10]]", 9, 10},
      {"[[0, 0, 0, 0], [1, 1, 0, 0]]", 0.25f, 0.15625f},
      {R"({"keys": [[0, 0], [2, 10]], "wrap": "Loop"})", 2.5f, 2.5f},
      {R"({"keys": [[0, 0], [2, 10]], "wrap": "PingPong"})", 2.5f, 7.5f},
  };
  for (const auto& [text, time, value] : cases) {
    // Writing and reading once more checks that each form survives the round trip. Four numbers in
    // a key add slopes: with both zero, 0.25 gives 3 * 0.0625 - 2 * 0.015625 = 0.15625. Looping
    // takes 2.5 to 0.5, and ping-pong to 1.5.
    const auto curve = ValueFromJson<Curve>(ValueToJson(ValueFromJson<Curve>(Json::Parse(text))));
    EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << text;
  }
  EXPECT_THROW(ValueFromJson<Curve>(Json::Parse("[[1, 0], [0, 0]]")), JsonError);

  const Curve level = Curve::Through({{0, 1}, {100'000, 1}});
  // Compared exactly: between equal keys not even a rounding error may show.
  for (float time = 0; time < 100'000; time += 997) EXPECT_EQ(level.Evaluate(time), 1) << time;
}

TEST_F(FieldsTest, ColoursAndGradients) {
  const auto gradient = ValueFromJson<Gradient>(Json::Parse(R"([[0, "#ff000000"], [1, [0, 0, 1]]])"));
  // Alpha runs from 0 to the default of 1 and is blended apart from the colour, so the red isn't
  // weakened by its transparency.
  EXPECT_EQ(gradient.Evaluate(0.5f), (Color{0.5f, 0, 0.5f, 0.5f}));
  EXPECT_THROW(ValueFromJson<Color>("#12345g"), JsonError);
}

}  // namespace
}  // namespace Qel
