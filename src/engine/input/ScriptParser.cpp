/*
 * Parses a script into steps, driven by a table of verbs. `rest` is the text still unread, and the
 * readers cut their parts off its front through Take. ReadAll goes from step to step, and ReadStep
 * looks up the verb and reads the arguments that its grammar lists. The first mistake throws
 * ScriptError with its line, so a caller gets either all steps or none.
 */
#include <algorithm>
#include <charconv>

#include <fmt/format.h>

#include "engine/input/InputScript.h"

namespace Qel {
namespace {

using Verb = ScriptStep::Verb;

// The arguments of a verb: p is a place, n a number, o an optional number, t a text, k a key.
struct Grammar {
  std::string_view word;
  Verb verb;
  std::string_view arguments;
};
// Arguments are read in this order, but places and numbers go to separate lists. For "npo" the
// finger is Number(0) and the optional value Number(1); for "ppo" the optional value is Number(0).
constexpr Grammar Grammars[] = {
    {"wait", Verb::Wait, "n"},       {"at", Verb::At, "n"},           {"patience", Verb::Patience, "n"},
    {"await", Verb::Await, "t"},     {"gone", Verb::Gone, "t"},       {"tap", Verb::Tap, "p"},
    {"press", Verb::Press, "pn"},    {"drag", Verb::Drag, "ppo"},     {"fling", Verb::Fling, "ppo"},
    {"pinch", Verb::Pinch, "pnno"},  {"down", Verb::Down, "npo"},     {"move", Verb::Move, "npo"},
    {"up", Verb::Up, "n"},           {"cancel", Verb::Cancel, "n"},   {"wheel", Verb::Wheel, "pn"},
    {"key", Verb::Key, "k"},         {"hold", Verb::Hold, "k"},       {"release", Verb::Release, "k"},
    {"type", Verb::Type, "t"},       {"compose", Verb::Compose, "t"}, {"gyro", Verb::Gyro, "nnn"},
    {"picture", Verb::Picture, "t"}, {"log", Verb::Log, "t"},         {"quit", Verb::Quit, ""},
    {"mouse", Verb::Mouse, "nno"},
};
constexpr float LargestNumber = 1e6;

class Parser {
 public:
  // Only a view is kept, so the text must outlive the parser. The steps own their strings.
  explicit Parser(std::string_view text) : rest(text) {}

  std::vector<ScriptStep> ReadAll() {
    std::vector<ScriptStep> steps;
    while (!rest.empty()) {
      if (!AtEndOfStep()) steps.push_back(ReadStep());
      if (!AtEndOfStep()) Fail("there is more than this step takes");
      // Without a line break after the comment, find returns npos and Take removes everything that
      // is left.
      if (rest.starts_with('#')) Take(rest.find('\n'));
      // This removes the separator. A semicolon ends a step but not the line, so it does not
      // count.
      if (Take(1) == "\n") ++line;
    }
    return steps;
  }

 private:
  [[noreturn]] void Fail(std::string_view reason) const { throw ScriptError(fmt::format("line {}: {}", line, reason)); }

  std::string_view Take(size_t count) {
    const std::string_view taken = rest.substr(0, count);
    rest.remove_prefix(taken.size());
    return taken;
  }

  // Also skips the blanks in front, which is what separates the arguments. Call it before reading
  // a word.
  bool AtEndOfStep() {
    Take(rest.find_first_not_of(" \t\r"));
    return rest.empty() || rest[0] == '\n' || rest[0] == ';' || rest[0] == '#';
  }

  std::string_view ReadWord() { return Take(rest.find_first_of(" \t\r\n;#")); }

  ScriptStep ReadStep() {
    const std::string_view word = ReadWord();
    const Grammar* grammar = std::ranges::find(Grammars, word, &Grammar::word);
    if (grammar == std::end(Grammars)) Fail(fmt::format("there is no step '{}'", word));

    ScriptStep step{grammar->verb, line};
    for (const char argument : grammar->arguments) {
      if (AtEndOfStep() && argument == 'o') break;
      if (AtEndOfStep()) Fail(fmt::format("'{}' needs more", word));
      switch (argument) {
        case 'p': step.places.push_back(ReadPlace()); break;
        case 't': step.text = ReadText(); break;
        case 'k': step.key = ReadKey(); break;
        default: step.numbers.push_back(ToNumber(ReadWord()));
      }
    }
    return step;
  }

  float ToNumber(std::string_view word) const {
    float number = 0;
    const auto [end, error] = std::from_chars(word.begin(), word.end(), number);
    // The whole word must be used up, so "12x" fails. The comparison is negated so that NaN, which
    // from_chars accepts, fails as well.
    if (error != std::errc() || end != word.end() || !(std::abs(number) <= LargestNumber)) {
      Fail(fmt::format("'{}' is no number", word));
    }
    return number;
  }

  std::string ReadText() {
    if (Take(1) != "\"") Fail("a text stands in double quotes");
    std::string text;
    // An escaped quote is taken inside the loop and replaced by the next character before the
    // condition is tested, so it does not end the text. An empty `next` means that the script has
    // run out.
    for (std::string_view next = Take(1); next != "\""; next = Take(1)) {
      if (next.empty() || next == "\n") Fail("a text has no end");
      if (next == "\\") {
        next = Take(1);
        if (next == "n") next = "\n";
      }
      text += next;
    }
    return text;
  }

  Key ReadKey() {
    const std::string_view word = ReadWord();
    const std::optional<Key> key = EnumNamed<Key>(word);
    if (!key) Fail(fmt::format("there is no key '{}'", word));
    return *key;
  }

  ScriptPlace ReadPlace() {
    if (rest.starts_with('"')) return {ReadText()};
    const bool isRelative = rest.starts_with('~');
    const std::string_view word = ReadWord().substr(isRelative ? 1 : 0);
    // The word ends at the first blank, so x,y must be written without spaces.
    const size_t comma = word.find(',');
    if (comma == std::string_view::npos) Fail("a place is \"name\", x,y or ~x,y");
    return {"", {ToNumber(word.substr(0, comma)), ToNumber(word.substr(comma + 1))}, isRelative};
  }

  std::string_view rest;
  int line = 1;
};

}  // namespace

std::vector<ScriptStep> InputScript::Parse(std::string_view text) { return Parser(text).ReadAll(); }

}  // namespace Qel
