#pragma once

#include <cstdint>

#include "engine/base/EnumName.h"

// The vocabulary of gangs, the playable characters. The numbers are stored and sent.
namespace Qel::Game {

enum class CharacterId : int32_t {
  Invalid = 0,
  Electra = 1,
  Diesel = 2,
  Anti = 3,
  Mikado = 4,
  Arisa = 5,
  RadiviVazur = 6,
  MajesticRose = 7,
  Judgement = 8,
  MarvelousHot = 9,
  Nemo = 10,
  Emma = 11,
  Rozaz = 12,
  Voriv = 501,
};

enum class CharacterTeam : int32_t { Invalid, Junk, Japan, Koumuin, Mafia, Rozaz, Dmc };

enum class CharacterModelType : int32_t {
  Unique,  // this and the next are one ready-made model: enemies and special bots
  UniqueSolid,
  Combined,  // assembled from parts
};

enum class PartsKind : int32_t { Head, Top, Bottom, WeaponA, WeaponB, Eye, Face, Accessory, Max };
inline constexpr size_t PartsKindCount = static_cast<size_t>(PartsKind::Max);

}  // namespace Qel::Game

template <>
inline constexpr int Qel::EnumLimit<Qel::Game::CharacterId> = static_cast<int>(Qel::Game::CharacterId::Voriv) + 1;
