/*
 * In each frame it sends a batch of updates that begin as honest ones and are then spoiled in
 * part, and now and then some other message or the join request again. Scramble walks a record at
 * compile time down to its plain fields, and takes their numbers from WildFloat and WildInteger.
 * The choices all come from one generator, so they follow from the seed and the order of the
 * calls.
 */
#include "tools/crowd/HostileClient.h"

#include <limits>

#include "battle/protocol/fields/Codec.h"

namespace Qel {

HostileClient::HostileClient(uint16_t port, Packet::JoinRequest request, uint64_t seed)
    : WireClient(port, std::move(request)) {
  // The base has seeded it with the user id. The given seed replaces that, so one user can be
  // driven through different sequences.
  random = Random(seed);
}

float HostileClient::WildFloat() {
  using Limits = std::numeric_limits<float>;
  // Chosen for where arithmetic breaks: 65504 is the largest finite half, 1e-30 squared becomes 0,
  // and 1e20 squared overflows a float.
  constexpr float Edges[] = {0, 1, 90, 180, 360, 1999, 65504, 1e-7f, 1e-30f, 1e20f, Limits::max()};
  // These cost the whole frame, so they are rare.
  if (Chance(0.002f)) return Chance(0.5f) ? Limits::quiet_NaN() : Limits::infinity();
  if (Chance(0.5f)) return random.Range(-1.0f, 1.0f) * (Chance(0.5f) ? 1 : 200);
  return Edges[random.Next() % std::size(Edges)] * (Chance(0.5f) ? 1 : -1);
}

int64_t HostileClient::WildInteger() {
  constexpr int64_t Edges[] = {0, -1, 1, 9999, 10000, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN};
  if (Chance(0.5f)) return random.Range(0, 200);  // the ids of the world's objects
  return Chance(0.3f) ? int32_t(random.Next()) : Edges[random.Next() % std::size(Edges)];
}

template <class Field>
void HostileClient::Scramble(Field& field) {
  constexpr float LargestHalf = 65504;
  if constexpr (std::same_as<Field, bool>) {
    field = Chance(0.5f);
  } else if constexpr (std::same_as<Field, float>) {
    field = WildFloat();
  } else if constexpr (std::same_as<Field, Packet::Half>) {
    const float value = WildFloat();
    // A finite value is clamped to what a half can hold, so 1e20 becomes 65504 and not an
    // infinity. NaN and infinity pass unchanged and stay as rare as WildFloat makes them.
    field = Packet::Half::From(std::isfinite(value) ? std::clamp(value, -LargestHalf, LargestHalf) : value);
  } else if constexpr (Packet::Number<Field>) {
    field = static_cast<Field>(WildInteger());
  } else if constexpr (std::same_as<Field, Packet::Text>) {
    constexpr const char* Texts[] = {"", "../../secret", "{0} %n <b>", "\xff\xfe"};
    field = Texts[random.Next() % std::size(Texts)];
  } else if constexpr (Packet::AnyList<Field>) {
    field.clear();
    // Four lists in ten stay empty, and the mean length is 0.6 / 0.4 = 1.5, so lists within lists
    // stay short.
    while (Chance(0.6f)) {
      typename Field::value_type element{};
      Scramble(element);
      field.push_back(element);
    }
  } else if constexpr (Packet::NestedRecord<Field>) {
    Chance(0.1f) ? void(field = {}) : Scramble(field.Edit());
  } else if constexpr (!std::same_as<Field, Packet::BitRun>) {
    // What is left is a plain record, whose fields are scrambled in turn. A BitRun matches no
    // branch and keeps its value.
    Packet::ForEachField([&](auto& inner) { this->Scramble(inner); }, field);
  }
}

void HostileClient::Act(float) {
  SendWildUpdates();
  if (Chance(0.5f)) SendAnyMessage();
  if (Chance(0.01f)) Link().Send(request);
}

void HostileClient::SendWildUpdates() {
  if (Chance(0.05f)) {
    Scramble(key);
    // The AND of two random numbers leaves about a quarter of the bits set. The flags below are
    // then drawn anew with a higher chance.
    key.flag = int32_t(random.Next() & random.Next());
    for (const KeyFlag flag : {KeyFlag::LongTouch, KeyFlag::Aiming, KeyFlag::Touch3D})
      Packet::SetFlag(key.flag, flag, Chance(0.7f));
  } else if (Chance(0.1f)) {
    ++(Chance(0.7f) ? key.gangActionRequestId : key.gangSkillRequestId) &= 0xffff;
  }
  // Scramble can set an id to INT32_MAX, and the increment in a later frame would then overflow.
  key.gangActionRequestId = std::min(key.gangActionRequestId, INT32_MAX - 1);
  key.gangSkillRequestId = std::min(key.gangSkillRequestId, INT32_MAX - 1);

  Packet::PlayerUpdates batch;
  do {
    const Packet::PlayerUpdate honest = NextUpdate();
    Packet::PlayerUpdate& update = batch.playerUpdates.emplace_back(honest).Edit();
    if (Chance(0.2f)) Scramble(update);
    // The true object id and the held key are put back after the scramble, each in nine cases of
    // ten, so that most updates still concern its own player.
    if (Chance(0.9f)) update.objectId = honest.objectId;
    if (Chance(0.9f)) update.key = key;
    // Beside somebody, where its attacks have a target.
    const auto& players = World().playerSyncs;
    if (!players.empty() && Chance(0.1f)) {
      const Packet::PlayerSync& other = *players[random.Next() % players.size()];
      update.position = Packet::Pack(Unpack(other.position) + random.InsideUnitSphere() * float(random.Range(0, 4)));
      update.attackTargetId = other.objectId;
    }
  } while (Chance(0.3f));
  Link().Send(batch);
}

void HostileClient::SendAnyMessage() {
  int left = random.Range(0, int(std::tuple_size_v<Packet::Messages>));
  Packet::ForEachMessage([&]<class M> {
    // Turns the random index into a type: `left` falls by one at each message type, and the type
    // that finds it at 0 is sent.
    if (left-- != 0) return;
    M message;
    Scramble(message);
    if constexpr (requires { message.objectId; }) {
      if (OwnPlayer() && Chance(0.5f)) message.objectId = OwnPlayer()->objectId;
    }
    if constexpr (std::same_as<M, Packet::JoinRequest>) {
      message.protocolHash = request.protocolHash;
      message.gameSessionId = request.gameSessionId;
    }
    Link().Send(message);
  });
}

}  // namespace Qel
