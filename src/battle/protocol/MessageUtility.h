#pragma once

#include <string>

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Shared.h"
#include "battle/protocol/stream/BitReader.h"
#include "battle/protocol/stream/BitWriter.h"

// Turns a message into a frame and back. A frame is the packed type id and the message's fields, and nothing else.
namespace Qel::Packet::MessageUtility {

// 32 hexadecimal digits that change with the set of messages and the kinds of their fields. A client whose hash is
// not the server's is refused.
const std::string& MessageHash();

// MessageType::None for an id that names no message. Throws PacketError if the frame doesn't even hold an id.
MessageType TypeOf(ByteView frame);

// These take the message without its type so that the code for all of them is compiled once. Use Write and Read.
ByteView WriteFrame(BitWriter& writer, MessageType type, const void* message);
void ReadFrame(BitReader reader, MessageType type, void* message);

// Replaces what `writer` holds; the result points into it.
template <Message M>
ByteView Write(BitWriter& writer, const M& message) {
  return WriteFrame(writer, M::Type, &message);
}

// Throws PacketError if the frame is damaged or of another type, or has a longer list. Bytes after the message are
// ignored.
template <Message M>
Shared<M> Read(ByteView frame, Numbers allowed = Numbers::Any, size_t longestList = MaxListLength) {
  Shared<M> message;
  ReadFrame(BitReader(frame, allowed, longestList), M::Type, &message.Edit());
  return message;
}

}  // namespace Qel::Packet::MessageUtility
