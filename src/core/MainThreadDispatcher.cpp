#include "core/MainThreadDispatcher.h"

namespace Qel {
namespace {

const Registered<MainThreadDispatcher> registered;

}  // namespace
}  // namespace Qel
