#pragma once

#include <stdexcept>
#include <string>

namespace Qel {

// A record of the protocol lacks a part that it must have.
struct AbsentRecord : std::runtime_error {
  explicit AbsentRecord(const std::string& name) : runtime_error("the record has no " + name) {}
};

}  // namespace Qel

// The sub-record `field` of `record`; throws AbsentRecord where the plain accessor would give one of zeros.
//   const ::common::Profile& profile = QEL_NEED(user, profile);
#define QEL_NEED(record, field)                                  \
  ([](const auto& whole) -> const auto& {                        \
    if (!whole.has_##field()) throw ::Qel::AbsentRecord(#field); \
    return whole.field();                                        \
  }(record))
