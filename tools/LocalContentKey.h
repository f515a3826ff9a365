#pragma once

namespace Qel {

// What the packer encrypts the catalogues with and the local home server tells its clients, unless they are given
// another key. Every client is told, so it is no secret.
inline constexpr char LocalContentKey[] = "jyrn-local-tree!";

}  // namespace Qel
