#pragma once

#include <stdexcept>
#include <string>

#include <google/protobuf/text_format.h>

namespace Qel {

// Reads protobuf's text form: `ReadRecord<::common::Reward>("ticket { id: 1 count: 2 }")`.
template <class Record>
Record ReadRecord(const std::string& text) {
  Record record;
  if (!google::protobuf::TextFormat::ParseFromString(text, &record)) throw std::invalid_argument(text);
  return record;
}

}  // namespace Qel
