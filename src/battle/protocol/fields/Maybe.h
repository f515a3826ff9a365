#pragma once

#include <cstring>
#include <type_traits>
#include <typeinfo>

namespace Qel::Packet {

// Throws the PacketError for a record that was used although it is absent.
[[noreturn]] void ThrowAbsent(const std::type_info& record);

// A small record inside another, or its absence, which is not the same as all its fields being zero. Any record from
// the wire may be absent, so `->` and `*` throw PacketError where std::optional would crash.
template <class Record>
class Maybe {
 public:
  Maybe() = default;
  Maybe(const Record& record) : record(record), present(true) {}

  explicit operator bool() const { return present; }
  const Record& operator*() const {
    if (!present) ThrowAbsent(typeid(Record));
    return record;
  }
  const Record* operator->() const { return &**this; }
  // All zero when absent.
  const Record& OrDefault() const { return record; }

  // Makes it present.
  Record& Edit() {
    present = true;
    return record;
  }

  bool operator==(const Maybe& other) const {
    if constexpr (std::has_unique_object_representations_v<Record>) {
      // A vector is compared at once instead of half by half.
      return std::memcmp(&record, &other.record, sizeof record) == 0 && present == other.present;
    } else {
      return record == other.record && present == other.present;
    }
  }

 private:
  Record record{};
  bool present = false;
};

}  // namespace Qel::Packet
