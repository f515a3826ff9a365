#pragma once

#include <filesystem>
#include <memory>
#include <string_view>

#include "proto/Forward.h"

namespace Qel::Serving {

// Reads `<folder>/<name>.json` into the Store of that catalogue, without its meta. Null if there is no such file.
// Throws for a file that doesn't fit its schema, naming the row and the field.
//
// A table is a list of rows, in which a text where a whole number belongs is a key name and stands for its hash.
// A catalogue of texts ("TextUICommon_jp") is an object from key names to texts.
std::unique_ptr<google::protobuf::Message> ReadTableFile(const std::filesystem::path& folder, std::string_view name);

}  // namespace Qel::Serving
