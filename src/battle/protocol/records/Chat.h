#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"

namespace Qel::Packet {

// A client asks to say a phrase of the battle chat catalogue.
struct ChatRequest {
  static constexpr MessageType Type = MessageType::ChatRequest;
  static constexpr int32_t FirstEmotionId = 10000;

  int32_t objectId = 0;  // the sender's own player
  int32_t chatId = 0;

  bool IsEmotion() const { return chatId >= FirstEmotionId; }
  bool operator==(const ChatRequest&) const = default;
};

// The server tells everyone what a player said.
struct Chat {
  static constexpr MessageType Type = MessageType::Chat;

  int32_t objectId = 0;
  int32_t chatId = 0;

  bool operator==(const Chat&) const = default;
};

}  // namespace Qel::Packet
