#pragma once

#include <vector>

#include "core/game/Skill.h"
#include "engine/object/Asset.h"
#include "render/fx/Fx.h"

namespace Qel {

// How each kind of status effect looks and sounds on a player.
struct StatusEffectSettings : Asset {
  struct Entry {
    void Fields(FieldVisitor& f);

    Game::Skill::Id id = Game::Skill::Id::None;
    std::vector<Game::Fx> fx;  // for as long as one of the kind is on
    std::string blastFxPath;   // of a circle kind; it has a radius of 2 m, and is scaled to the blast's
    std::string sePath;        // when it is switched on
    std::string loopSePath;
    bool isSoundForLocalPlayerOnly = false;
  };

  void Fields(FieldVisitor& f);
  // Null for a kind that doesn't show.
  static const Entry* GetDataById(Game::Skill::Id id);

  std::vector<Entry> datas;
};

// The effects on a player who uses a card.
struct CardSettings : Asset {
  struct Entry {
    void Fields(FieldVisitor& f);

    std::vector<int32_t> ids;  // of the bullets that have this look
    std::vector<Game::ActorFx> fx;
  };

  void Fields(FieldVisitor& f);
  // Null for a card without effects.
  static const Entry* GetById(int32_t bulletId);

  std::vector<Entry> cards;
};

}  // namespace Qel
