/*
 * Turns the text of a shader file into a ShaderSource, going over its lines once. Parse hands each
 * line to a ShaderFileReader, which acts on its own directives and appends the rest as GLSL to the
 * current section: the file's shared text, a pass's shared text or one stage. Uniform declarations
 * are noted as well, but stay in the GLSL. Order matters, as state and stage directives act on the
 * pass begun last, and Finish must follow the last line.
 */
#include "engine/gpu/ShaderSource.h"

#include "engine/base/EnumName.h"
#include "engine/gpu/Words.h"

namespace Qel {
namespace {

template <class T, size_t size>
T Chosen(std::string_view word, const std::pair<std::string_view, T> (&choices)[size]) {
  for (const auto& [name, value] : choices) {
    if (name == word) return value;
  }
  // Names only the word; Words::ForEachLine adds the line it stands in.
  throw std::runtime_error(fmt::format("'{}' is unknown", word));
}

template <class Enum>
Enum ReadEnum(Words& words) {
  const std::string_view word = words.Next();
  if (const std::optional<Enum> value = EnumNamed<Enum>(word)) return *value;
  throw std::runtime_error(fmt::format("'{}' is unknown", word));
}

bool ReadSwitch(Words& words) { return Chosen<bool>(words.Next(), {{"On", true}, {"Off", false}}); }

// A name, perhaps followed by a number to add.
int ReadQueue(Words& words) {
  const int base = Chosen<int>(words.Next(), {{"Opaque", RenderQueue::Opaque},
                                              {"Cutout", RenderQueue::Cutout},
                                              {"Decal", RenderQueue::Decal},
                                              {"Transparent", RenderQueue::Transparent},
                                              {"Overlay", RenderQueue::Overlay}});
  // The number may be negative but takes no plus sign: "Transparent -10" is ten below Transparent,
  // while "Transparent +10" throws.
  return words.AtEnd() ? base : base + words.Number<int16_t>();
}

// As bool and int both become Int, Declare sees no clash between them; the same goes for the two
// samplers. A type outside this list, such as mat3, is refused.
UniformType TypeNamed(std::string_view name) {
  using enum UniformType;
  return Chosen<UniformType>(name, {{"float", Float},
                                    {"int", Int},
                                    {"bool", Int},
                                    {"vec2", Vec2},
                                    {"vec3", Vec3},
                                    {"vec4", Vec4},
                                    {"mat4", Mat4},
                                    {"sampler2D", Sampler},
                                    {"sampler2DShadow", Sampler}});
}

class ShaderFileReader {
 public:
  void ReadLine(std::string_view line) {
    // Comments are cut off for the words alone; GLSL is appended below with its whole line.
    Words words(line.substr(0, line.find("//")));
    const std::string_view first = words.Next();
    if (first == "#queue") {
      source.queue = ReadQueue(words);
    } else if (first == "#property") {
      ReadProperty(words);
    } else if (first == "#pass") {
      source.passes.push_back({std::string(words.AtEnd() ? "Forward" : words.Next())});
      // Growing the vector may move its passes, and a `section` that points into one would then
      // dangle, so it is set anew at once.
      section = &Pass().shared;
    } else if (first == "#vertex") {
      section = &Pass().vertex;
    } else if (first == "#fragment") {
      section = &Pass().fragment;
    } else if (!ReadState(first, words)) {
      if (first == "uniform") ReadUniforms(words);
      section->append(line).push_back('\n');
    }
  }

  // To be called once, since it moves the source out of the reader. Its errors are thrown after
  // the last line, so no line is quoted in them.
  ShaderSource Finish() {
    if (source.passes.empty()) throw std::runtime_error("it has no #pass");
    for (const ShaderSource::Pass& pass : source.passes) {
      if (pass.vertex.empty() || pass.fragment.empty()) {
        throw std::runtime_error(fmt::format("the pass '{}' lacks #vertex or #fragment", pass.tag));
      }
    }
    return std::move(source);
  }

 private:
  // Refuses a state or stage directive that comes before the first #pass.
  ShaderSource::Pass& Pass() {
    if (source.passes.empty()) throw std::runtime_error("no #pass has begun");
    return source.passes.back();
  }

  bool ReadState(std::string_view directive, Words& words) {
    if (directive == "#blend") {
      Pass().state.blend = ReadEnum<Blend>(words);
    } else if (directive == "#cull") {
      Pass().state.cull = ReadEnum<Cull>(words);
    } else if (directive == "#depthTest") {
      Pass().state.depthTest = ReadEnum<Compare>(words);
    } else if (directive == "#depthWrite") {
      Pass().state.depthWrite = ReadSwitch(words);
    } else if (directive == "#depthOffset") {
      Pass().state.depthOffset = words.Number<float>();
    } else if (directive == "#colorWrite") {
      Pass().state.colorWrite = ReadSwitch(words);
    } else if (directive == "#stencil") {
      // Items in braces are evaluated from left to right, so the words are taken in the order they
      // are written. The number must lie within 0 to 255.
      Pass().state.stencil = {ReadEnum<Compare>(words), ReadEnum<StencilWrite>(words), words.Number<uint8_t>()};
    } else {
      // ReadLine then keeps the line as GLSL, which is how #ifdef and #define get through.
      return false;
    }
    return true;
  }

  // Writes the GLSL declaration itself, into the section where the directive stands. The value is
  // optional: without one the uniform is declared but gets no entry in `properties`.
  void ReadProperty(Words& words) {
    const std::string_view type = words.Next();
    const std::string_view name = words.Next();
    Declare(name, TypeNamed(type));
    section->append(fmt::format("uniform {} {};\n", type, name));
    if (words.AtEnd()) return;
    source.properties.push_back({std::string(name), TypeNamed(type) == UniformType::Sampler,
                                 PropertyBlock::VectorFromJson(Json::Parse(words.Rest()))});
  }

  void ReadUniforms(Words& words) {
    std::string_view type = words.Next();
    if (type == "highp" || type == "mediump" || type == "lowp") type = words.Next();
    while (!words.AtEnd()) {
      const std::string_view word = words.Next();
      // Cuts off what follows the name: "_A, _B[4];" declares _A and _B.
      Declare(word.substr(0, word.find_first_of(",;[")), TypeNamed(type));
    }
  }

  // A uniform may be declared again in other passes or stages and stays one entry, provided that
  // its type is the same each time.
  void Declare(std::string_view name, UniformType type) {
    if (name.empty()) throw std::runtime_error("a name is missing");
    const auto known = std::ranges::find(source.uniforms, name, &ShaderSource::Uniform::name);
    if (known == source.uniforms.end()) {
      source.uniforms.push_back({std::string(name), type});
    } else if (known->type != type) {
      throw std::runtime_error("a uniform has two types");
    }
  }

  ShaderSource source;
  // Where GLSL goes now. It starts inside this very object, so a copied reader would write into
  // the original.
  std::string* section = &source.shared;
};

}  // namespace

ShaderSource ShaderSource::Parse(std::string_view text) {
  ShaderFileReader reader;
  Words::ForEachLine(text, [&reader](std::string_view line) { reader.ReadLine(line); });
  return reader.Finish();
}

}  // namespace Qel
