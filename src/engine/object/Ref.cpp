/*
 * Turns the use of an empty reference into a MissingObject naming its type.
 */
#include "engine/object/Ref.h"

#include "engine/base/TypeName.h"

namespace Qel {

void ThrowMissing(const std::type_info& type) { throw MissingObject(TypeName(type) + " is gone or was never set"); }

}  // namespace Qel
