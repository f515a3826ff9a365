#pragma once

#include <optional>

#include "engine/net/NetError.h"
#include "tests/engine/net/ScriptedServer.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// An engine that talks to scripted servers.
class NetTest : public EngineTest {
 protected:
  using Kind = NetError::Kind;

  NetTest() { KeepPaceWithTheOutside(); }

  // Nothing if the task succeeds.
  template <class T>
  std::optional<Kind> FailureOf(Task<T> task) {
    try {
      Await(std::move(task));
      return std::nullopt;
    } catch (const NetError& error) {
      return error.kind;
    }
  }
};

}  // namespace Qel
