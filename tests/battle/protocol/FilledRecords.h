/*
 * Makes packet records with content in their fields, so that a field lost on the way would show.
 * Filled starts from a default record, and Fill descends by field type, drawing rising numbers
 * from one shared counter.
 */
#pragma once

#include "battle/protocol/fields/Codec.h"

namespace Qel::Packet {

// Gives every field, however deep, a value other than zero; `counter` makes them differ.
template <class Field>
void Fill(Field& field, int& counter) {
  if constexpr (std::same_as<Field, bool>) {
    field = true;
  } else if constexpr (std::same_as<Field, Half>) {
    field = Half::From(static_cast<float>(++counter));
  } else if constexpr (Number<Field>) {
    field = static_cast<Field>(++counter);
  } else if constexpr (std::same_as<Field, Text>) {
    field = std::to_string(++counter);
  } else if constexpr (AnyList<Field>) {
    field.resize(1);  // zero or absent
    typename Field::value_type element{};
    Fill(element, counter);
    // A list ends up with two entries, a default one and a filled one.
    field.push_back(element);
  } else if constexpr (NestedRecord<Field>) {
    Fill(field.Edit(), counter);
  } else if constexpr (!std::same_as<Field, BitRun>) {
    // A BitRun is left as it is.
    ForEachField([&](auto& inner) { Fill(inner, counter); }, field);
  }
}

template <class Record>
Record Filled(int counter = 0) {
  Record record;
  Fill(record, counter);
  return record;
}

}  // namespace Qel::Packet
