/*
 * Keeps the formatting of the error for an absent record out of the template's header.
 */
#include "battle/protocol/fields/Maybe.h"

#include <fmt/format.h>

#include "battle/protocol/stream/Format.h"
#include "engine/base/TypeName.h"

namespace Qel::Packet {

void ThrowAbsent(const std::type_info& record) { throw PacketError(fmt::format("A {} is absent", TypeName(record))); }

}  // namespace Qel::Packet
