/*
 * Opens films through a decoder module that is loaded when the first film is opened.
 */
#include "engine/video/Film.h"

#include <dlfcn.h>
#include <fmt/format.h>

#include "engine/storage/Folders.h"

namespace Qel {
namespace {

// The module stays loaded to the end.
auto LoadDecoder() {
  void* module = dlopen((Folders::Program() / "film_decoder.so").c_str(), RTLD_NOW);
  void* entry = module ? dlsym(module, "QelOpenFilm") : nullptr;
  if (!entry) throw FilmError(fmt::format("the decoder can't be loaded: {}", dlerror()));
  return reinterpret_cast<decltype(&QelOpenFilm)>(entry);
}

}  // namespace

std::shared_ptr<Film> Film::Open(Bytes file) {
  // If loading throws, the static stays uninitialized, and the next call tries again.
  static const auto open = LoadDecoder();
  std::shared_ptr<Film> film;
  open(file, film);
  return film;
}

}  // namespace Qel
