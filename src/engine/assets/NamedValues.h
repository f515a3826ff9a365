#pragma once

#include "engine/fields/FieldIo.h"

namespace Qel {

// The member by which a JSON asset names a .json file of values: a theme's colours and sizes.
inline constexpr std::string_view NamesKey = "names";

// `json` without that member, and with each "$name" replaced by its value; "$name:80" gives a colour an alpha. A value
// may use those before it. An unknown name is logged under `origin`, and stays.
Json WithNamedValues(const Json& json, const std::string& origin, const FieldReader::AssetFinder& findAsset);

}  // namespace Qel
