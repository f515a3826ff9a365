#pragma once

#include <map>
#include <string>
#include <vector>

#include "audio/SoundData.h"
#include "core/game/CharacterId.h"
#include "core/game/StageMaterial.h"
#include "engine/object/Asset.h"

// The settings assets below Sound/Settings/.
namespace Qel {

// The base of the settings assets that carry a version.
struct SoundSettingsBase : Asset {
  void Fields(FieldVisitor& f);

  std::string version = "0.0.0";
};

// The records of one kind of sound.
template <class Data>
struct SoundSettings : SoundSettingsBase {
  void Fields(FieldVisitor& f);

  std::vector<Data> soundDataList;
};
struct BgmSettings : SoundSettings<SoundDataBgm> {};
struct SeSettings : SoundSettings<SoundDataSe> {};
struct VoiceSettings : SoundSettings<SoundDataVoice> {};

// Distances (in metres) and times for the sounds of players, drones and the announcer.
struct SoundCommonSettings : Asset {
  struct Player {
    void Fields(FieldVisitor& f);

    float seCutoffDistance = 50;
    float voiceCutoffDistance = 20;
  };
  // After each gap a drone talks, with the given chance.
  struct Drone {
    void Fields(FieldVisitor& f);

    float voiceCutoffDistance = 15;
    float voiceRandomGapSec = 8;
    float voiceRandomPercent = 30;
    std::string talkVoiceFilePath;
  };
  struct Bank {
    void Fields(FieldVisitor& f);

    float atkBreakVoicePlayCooldownSec = 30;  // between two announcements that a great chest is attacked
  };

  void Fields(FieldVisitor& f);

  Player player;
  Drone drone;
  Bank bank;
};

// The two footsteps of each group of characters on each ground. Characters without a group use group -1.
struct WalkGroundSeSettings : SoundSettingsBase {
  struct WalkGroundCharaGroup {
    void Fields(FieldVisitor& f);

    Game::CharacterId charaId = Game::CharacterId::Invalid;
    int32_t groupId = 0;
  };
  struct WalkGroundData {
    void Fields(FieldVisitor& f);

    int32_t groupId = 0;
    Game::StageMaterial stageMaterial = Game::StageMaterial::Default;
    std::string soundFile;
  };

  void Fields(FieldVisitor& f);

  std::vector<WalkGroundCharaGroup> charaGroupList;
  std::vector<WalkGroundData> dataList1;
  std::vector<WalkGroundData> dataList2;
};

// How long a character stays silent after a voice of each motion group.
struct VoiceCooldownSettings : Asset {
  void Fields(FieldVisitor& f);
  // In seconds; 0 for a group without an entry.
  float GetDuration(SoundDefine::SoundMotionGroup motionGroup) const;

  std::map<std::string, float> durationDict;  // by the group's number, as text
};

// Music for each gang team, and the fades between two pieces. Nothing reads it yet: the game state chooses the music.
struct HomeBgmSettings : Asset {
  struct TeamBgm {
    void Fields(FieldVisitor& f);

    Game::CharacterTeam team = Game::CharacterTeam::Invalid;
    std::string bgmFile;  // below "Sound/BGM/Home/"
  };

  void Fields(FieldVisitor& f);
  // Uses the team's first entry. A team without one gets the title's music.
  std::string GetBgmPathByTeam(Game::CharacterTeam team) const;

  float charaChangeBgmFadeOutTimeSec = 0;
  float charaChangeBgmFadeInTimeSec = 0;
  std::vector<TeamBgm> teamBgms;
};

}  // namespace Qel
