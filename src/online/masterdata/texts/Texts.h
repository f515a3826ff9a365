#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/format/Format.h"
#include "online/masterdata/texts/TextType.h"
#include "proto/tables/KeyHash.h"

// The texts that the player reads:
//   TextOf(TextUICommon::TX_HOME_COMMON_OK)
//   TextOf(TextUIShop::BOUGHT_ITEM, product.name())
//   TextOf(TextType::TextNetworkError, KeyHash("ERROR_TIMEOUT"))
namespace Qel {

// Empty if the key is unknown or the type was never loaded. Costs one hash look-up, and stays valid through a reload.
const std::string& TextOf(TextType type, int32_t key);
// The same as a pattern, filled in. Empty if the pattern doesn't fit the arguments.
std::string FormatText(TextType type, int32_t key, FormatArguments arguments);

#define QEL_KEY(name) name = KeyHash(#name)
#define QEL_KEYS_OF(Type, ...)               \
  enum class Type : int32_t { __VA_ARGS__ }; \
  constexpr TextType TextTypeOf(Type) { return TextType::Type; }
#include "online/masterdata/texts/TextKeys.inc"
#undef QEL_KEYS_OF
#undef QEL_KEY

template <class Key>
concept TextKey = requires(Key key) { TextTypeOf(key); };

template <TextKey Key>
const std::string& TextOf(Key key) {
  return TextOf(TextTypeOf(key), static_cast<int32_t>(key));
}

template <TextKey Key, class... More>
std::string TextOf(Key key, const FormatArgument& first, const More&... more) {
  return FormatText(TextTypeOf(key), static_cast<int32_t>(key), std::array{first, FormatArgument(more)...});
}

}  // namespace Qel
