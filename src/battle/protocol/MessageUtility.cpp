/*
 * Builds at compile time a table of body writers and readers, indexed by message id, so that the
 * functions below can handle a message through a plain pointer. WriteFrame puts the packed id
 * ahead of the fields, TypeOf reads just that id, and ReadFrame reads it again before the fields.
 * MessageHash walks the same message list at run time and digests a description of each field's
 * kind.
 */
#include "battle/protocol/MessageUtility.h"

#include <array>

#include <fmt/format.h>

#include "battle/protocol/Messages.h"
#include "battle/protocol/fields/Codec.h"
#include "engine/crypto/Digest.h"

namespace Qel::Packet::MessageUtility {
namespace {

// Raise it for a change that the kinds of the fields don't show: a new meaning, two integers that swap places.
constexpr int Revision = 1;

constexpr size_t IdLimit = 256;

struct Framing {
  void (*write)(BitWriter&, const void*) = nullptr;
  void (*read)(BitReader&, void*) = nullptr;
};

constexpr auto Framings = [] {
  std::array<Framing, IdLimit> framings;
  ForEachMessage([&]<class M>() {
    // The table is a constant, so an id past its end, which makes at() throw, stops the build just
    // as a repeated one does.
    Framing& framing = framings.at(static_cast<size_t>(M::Type));
    if (framing.write) throw std::logic_error("Two messages have one id");
    framing.write = [](BitWriter& writer, const void* message) { WriteBody(writer, *static_cast<const M*>(message)); };
    framing.read = [](BitReader& reader, void* message) { ReadBody(reader, *static_cast<M*>(message)); };
  });
  return framings;
}();

bool IsKnown(MessageType type) {
  // A negative id would turn into a huge size_t, so the one comparison covers both ends.
  const auto id = static_cast<size_t>(type);
  return id < IdLimit && Framings[id].write;
}

const Framing& FramingOf(MessageType type) {
  if (!IsKnown(type)) throw std::logic_error("A message is missing from the list in Messages.h");
  return Framings[static_cast<size_t>(type)];
}

template <class Field>
std::string ShapeOf(const Field& field) {
  if constexpr (std::same_as<Field, bool>) {
    return "bit";
  } else if constexpr (std::same_as<Field, float>) {
    return "single";
  } else if constexpr (std::same_as<Field, Half>) {
    return "half";
  } else if constexpr (Number<Field>) {
    // An enumeration counts as an integer of its size, so an int32_t and a 32-bit enumeration both
    // give "int32".
    return fmt::format("int{}", sizeof(Field) * 8);
  } else if constexpr (std::same_as<Field, Text>) {
    return "text";
  } else if constexpr (std::same_as<Field, BitRun>) {
    // The run holds the delta of a snapshot, so a changed field of WorldSnapshot must change the
    // hash too.
    return "delta" + ShapeOf(WorldSnapshot{});
  } else if constexpr (AnyList<Field>) {
    return "list " + ShapeOf(typename Field::value_type{});
  } else if constexpr (NestedRecord<Field>) {
    // The record is absent here, and `*` would throw.
    return ShapeOf(field.OrDefault());
  } else {
    std::string shape = "{";
    ForEachField([&](const auto& inner) { shape += ShapeOf(inner) + ";"; }, field);
    return shape + "}";
  }
}

std::string ComputeHash() {
  std::string shapes = fmt::format("revision {}", Revision);
  ForEachMessage([&]<class M>() { shapes += fmt::format(" {}{}", static_cast<int>(M::Type), ShapeOf(M{})); });
  constexpr size_t Digits = 32;
  return Sha256Hex(AsBytes(shapes)).substr(0, Digits);
}

}  // namespace

const std::string& MessageHash() {
  static const std::string hash = ComputeHash();
  return hash;
}

MessageType TypeOf(ByteView frame) {
  BitReader reader(frame);
  const auto type = ReadNumber<MessageType>(reader);
  return IsKnown(type) ? type : MessageType::None;
}

ByteView WriteFrame(BitWriter& writer, MessageType type, const void* message) {
  writer.Clear();
  WriteNumber(writer, type);
  FramingOf(type).write(writer, message);
  return writer.Written();
}

void ReadFrame(BitReader reader, MessageType type, void* message) {
  // Reading the id also moves the reader on to the first field.
  if (ReadNumber<MessageType>(reader) != type) throw PacketError("The frame holds another type of message");
  FramingOf(type).read(reader, message);
}

}  // namespace Qel::Packet::MessageUtility
