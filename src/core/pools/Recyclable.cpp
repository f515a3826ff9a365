#include "core/pools/Recyclable.h"

namespace Qel {
namespace {

const Registered<Recyclable> registered;

}  // namespace
}  // namespace Qel
