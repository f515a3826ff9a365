#pragma once

#include <cstdint>

// The vocabulary of bullet cards. The numbers are stored and sent.
namespace Qel::Game::Card {

enum class Rarity : int32_t { N, R, SR, UR };
enum class Category : int32_t { None, Weapon, Status, Jammer, Heal, Special };
// What a card's main or sub parameter raises.
enum class ParamType : int32_t { None, Attack, Life, GA, Speed, RobberyPower };

}  // namespace Qel::Game::Card
