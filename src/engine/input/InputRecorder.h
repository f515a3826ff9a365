#pragma once

#include <string>

#include "engine/input/InputEvent.h"
#include "engine/object/Object.h"

namespace Qel {

// Writes down all input from its creation on, as a script. `--record FILE` makes one for the whole run.
class InputRecorder : public Object {
 public:
  InputRecorder();

  const std::string& Script() const { return script; }

 private:
  void Note(const InputEvent& event);

  const double start;
  int64_t lastFrame = -1;
  std::string script;
};

}  // namespace Qel
