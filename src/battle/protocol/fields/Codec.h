#pragma once

#include <concepts>
#include <type_traits>

#include <boost/pfr/core.hpp>

#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/stream/BitReader.h"
#include "battle/protocol/stream/BitWriter.h"

// Writing, reading, deltas and merging of every record. It brings in Boost.PFR, so only .cpp files include it.
namespace Qel::Packet {

template <class T>
concept Number = std::same_as<T, int32_t> || std::same_as<T, int64_t> || std::is_enum_v<T> || std::same_as<T, float> ||
                 std::same_as<T, Half>;
template <class T>
concept NestedRecord = requires(T nested) { nested.Edit(); };
template <class T>
concept AnyList = std::same_as<T, List<typename T::value_type>>;

// Calls `visit(field)` for one record, or `visit(field of first, field of second)` for two of a type, in wire order.
template <size_t Index = 0, class Visit, class Record, class... Second>
[[gnu::always_inline]] inline void ForEachField(Visit&& visit, Record& record, Second&... second) {
  constexpr size_t Count = boost::pfr::tuple_size_v<std::remove_const_t<Record>>;
  if constexpr (Index < Count) {
    [[clang::always_inline]] visit(boost::pfr::get<Index>(record), boost::pfr::get<Index>(second)...);
    ForEachField<Index + 1>(visit, record, second...);
  }
}

template <Number T>
[[gnu::always_inline]] inline void WriteNumber(BitWriter& writer, T value, bool isFlagged = false) {
  if constexpr (std::same_as<T, float>) {
    writer.WriteSingle(value, isFlagged);
  } else if constexpr (std::same_as<T, Half>) {
    writer.WriteHalf(value, isFlagged);
  } else {
    writer.WritePacked(static_cast<int64_t>(value), isFlagged);
  }
}

template <Number T>
[[gnu::always_inline]] inline T ReadNumber(BitReader& reader) {
  if constexpr (std::same_as<T, float>) {
    return reader.ReadSingle();
  } else if constexpr (std::same_as<T, Half>) {
    return reader.ReadHalf();
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<T>(reader.ReadPacked<std::underlying_type_t<T>>());
  } else {
    return reader.ReadPacked<T>();
  }
}

template <class Record>
void WriteBody(BitWriter& writer, const Record& record);
template <class Record>
void ReadBody(BitReader& reader, Record& record);

// A whole field: a bit that tells whether it is other than zero, absent or empty, and if so, its content.
template <class Field>
void Write(BitWriter& writer, const Field& field) {
  const bool present = field != Field{};
  writer.WriteBit(present);
  if (!present) return;
  if constexpr (Number<Field>) {
    WriteNumber(writer, field);
  } else if constexpr (std::same_as<Field, Text>) {
    writer.WriteString(*field);
  } else if constexpr (NestedRecord<Field>) {
    WriteBody(writer, *field);
  } else if constexpr (AnyList<Field>) {
    writer.WriteCount(field.size());
    for (const auto& element : field) Write(writer, element);
  } else if constexpr (std::same_as<Field, BitRun>) {
    writer.WriteRun(field);
  } else {
    static_assert(std::same_as<Field, bool>, "the wire has no form for this type");
  }
}

// `field` must be zero, absent or empty.
template <class Field>
void Read(BitReader& reader, Field& field) {
  if (!reader.ReadBit()) return;
  if constexpr (Number<Field>) {
    field = ReadNumber<Field>(reader);
  } else if constexpr (std::same_as<Field, Text>) {
    field = reader.ReadString();
  } else if constexpr (NestedRecord<Field>) {
    ReadBody(reader, field.Edit());
  } else if constexpr (AnyList<Field>) {
    for (size_t left = reader.ReadCount(); left > 0; --left) {
      typename Field::value_type element{};
      Read(reader, element);
      field.push_back(std::move(element));
    }
  } else if constexpr (std::same_as<Field, BitRun>) {
    reader.ReadRest(field);
  } else {
    field = true;
  }
}

template <class Record>
void WriteBody(BitWriter& writer, const Record& record) {
  ForEachField([&](const auto& field) { Write(writer, field); }, record);
}

template <class Record>
void ReadBody(BitReader& reader, Record& record) {
  ForEachField([&](auto& field) { Read(reader, field); }, record);
}

// How the delta of a record that differs begins.
inline constexpr uint64_t ChangedAndAbsent = 0b01;
inline constexpr uint64_t ChangedAndPresent = 0b11;

template <class Field>
void WriteChange(BitWriter& writer, const Field& baseline, const Field& current);
template <class Field>
void MergeChange(BitReader& reader, Field& field);

template <class T>
concept AnyVector = std::same_as<T, Maybe<Vec2>> || std::same_as<T, Maybe<Vec3>>;

// The same bits as WriteChange gives. Most of a delta is vectors, and one fits into a single write.
template <AnyVector Field>
[[gnu::always_inline]] inline void WriteVectorChange(BitWriter& writer, const Field& baseline, const Field& current) {
  if (!current) return writer.WriteBits(ChangedAndAbsent, 2);
  uint64_t bits = ChangedAndPresent;
  uint32_t count = 2;
  const auto add = [&](Half from, Half to) {
    if (from != to) {
      bits |= (writer.BitsOf(to) << 1 | 1) << count;
      count += Half::BitCount;
    }
    ++count;
  };
  ForEachField(add, baseline.OrDefault(), current.OrDefault());
  writer.WriteBits(bits, count);
}

// The same as MergeChange does, but one look at the stream shows all of a vector.
template <AnyVector Field>
[[gnu::always_inline]] inline void MergeVectorChange(BitReader& reader, Field& field) {
  const uint64_t bits = reader.Peek();
  uint32_t count = 0;
  const auto takeBit = [&] { return (bits >> count++ & 1) != 0; };
  const auto merge = [&](Half& component) {
    if (!takeBit()) return;
    component = reader.HalfOf(bits >> count);
    count += Half::BitCount;
  };
  if (takeBit()) {
    ForEachField(merge, field.Edit());
  } else {
    field = Field{};
  }
  reader.Skip(count);
}

// A bit that tells whether the field differs from its baseline, and if so, how. A bool is just its value.
template <class Field>
[[gnu::always_inline]] inline void WriteDelta(BitWriter& writer, const Field& baseline, const Field& current) {
  if constexpr (std::same_as<Field, bool>) {
    writer.WriteBit(current);
  } else if (baseline == current) [[likely]] {
    writer.WriteBit(false);
  } else if constexpr (Number<Field>) {
    WriteNumber(writer, current, /*isFlagged=*/true);
  } else if constexpr (AnyVector<Field>) {
    WriteVectorChange(writer, baseline, current);
  } else {
    WriteChange(writer, baseline, current);
  }
}

// Turns the baseline in `field` into the sender's current value. If it throws, `field` is left half merged.
template <class Field>
[[gnu::always_inline]] inline void MergeDelta(BitReader& reader, Field& field) {
  if constexpr (std::same_as<Field, bool>) {
    field = reader.ReadBit();
  } else if (!reader.ReadBit()) [[likely]] {
    return;
  } else if constexpr (Number<Field>) {
    field = ReadNumber<Field>(reader);
  } else if constexpr (AnyVector<Field>) {
    MergeVectorChange(reader, field);
  } else {
    MergeChange(reader, field);
  }
}

// A bit for each of up to 64 entries that is no copy of its baseline, found without a branch that the processor would
// have to guess.
template <class Record>
uint64_t FindEdited(const Shared<Record>* baseline, const Shared<Record>* current, size_t count) {
  uint64_t edited = 0;
#pragma unroll 8
  for (size_t index = count; index-- > 0;) edited = edited * 2 + !current[index].IsCopyOf(baseline[index]);
  return edited;
}

// Most entries of a snapshot are copies of their baseline, so only the others are visited.
template <class Record>
void WriteSharedDeltas(BitWriter& writer, const Shared<Record>* baseline, const Shared<Record>* current, size_t count) {
  constexpr size_t BlockSize = 64;
  size_t written = 0;
  for (size_t block = 0; block < count; block += BlockSize) {
    uint64_t edited = FindEdited(baseline + block, current + block, std::min(count - block, BlockSize));
    for (; edited != 0; edited &= edited - 1) {
      const size_t index = block + std::countr_zero(edited);
      writer.WriteZeros(index - written);
      WriteDelta(writer, baseline[index], current[index]);
      written = index + 1;
    }
  }
  writer.WriteZeros(count - written);
}

// Entries are matched by their position; a new one is compared with zero or absence.
template <class Element>
void WriteListChange(BitWriter& writer, const List<Element>& baseline, const List<Element>& current) {
  writer.WriteCount(current.size());
  const size_t common = std::min(baseline.size(), current.size());
  if constexpr (requires { current[0].IsCopyOf(baseline[0]); }) {
    WriteSharedDeltas(writer, baseline.data(), current.data(), common);
  } else {
    for (size_t index = 0; index < common; ++index) WriteDelta(writer, baseline[index], current[index]);
  }
  for (size_t index = common; index < current.size(); ++index) WriteDelta(writer, Element{}, current[index]);
}

template <class Element>
void MergeListChange(BitReader& reader, List<Element>& list) {
  const size_t count = reader.ReadCount();
  list.resize(count);
  if constexpr (std::same_as<Element, bool>) {
    for (size_t index = 0; index < count; ++index) list[index] = reader.ReadBit();
  } else {
    // Most entries of a long list are unchanged, a 0 bit each.
    for (size_t index = reader.SkipZeros(count); index < count; index += reader.SkipZeros(count - index)) {
      MergeDelta(reader, list[index++]);
    }
  }
}

// The delta of a text, a list or a record that differs.
template <class Field>
void WriteChange(BitWriter& writer, const Field& baseline, const Field& current) {
  if constexpr (std::same_as<Field, Text>) {
    writer.WriteBit(true);
    Write(writer, current);
  } else if constexpr (AnyList<Field>) {
    writer.WriteBit(true);
    WriteListChange(writer, baseline, current);
  } else if (current) {
    writer.WriteBits(ChangedAndPresent, 2);
    ForEachField([&](const auto& from, const auto& to) { WriteDelta(writer, from, to); }, baseline.OrDefault(),
                 *current);
  } else {
    writer.WriteBits(ChangedAndAbsent, 2);
  }
}

template <class Field>
void MergeChange(BitReader& reader, Field& field) {
  if constexpr (std::same_as<Field, Text>) {
    field.reset();
    Read(reader, field);
  } else if constexpr (AnyList<Field>) {
    MergeListChange(reader, field);
  } else if (reader.ReadBit()) {
    ForEachField([&](auto& inner) { MergeDelta(reader, inner); }, field.Edit());
  } else {
    field = Field{};
  }
}

}  // namespace Qel::Packet
