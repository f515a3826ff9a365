/*
 * Names the stored fields of the sound settings assets, registers the asset types, and answers two
 * lookups in them. Each Fields method passes its members to the visitor, and nested records and
 * lists are described by the Fields of their own type.
 */
#include "audio/SoundSettings.h"

#include <algorithm>

#include "engine/assets/Settings.h"

namespace Qel {

void SoundSettingsBase::Fields(FieldVisitor& f) { f("version", version); }

// The body stands here and not in the header, so other source files cannot instantiate it. The
// registrations at the end of this file are what use it.
template <class Data>
void SoundSettings<Data>::Fields(FieldVisitor& f) {
  // The base does not run by itself: without this call the version would be left out.
  SoundSettingsBase::Fields(f);
  f("soundDataList", soundDataList);
}

void SoundCommonSettings::Player::Fields(FieldVisitor& f) {
  f("seCutoffDistance", seCutoffDistance);
  f("voiceCutoffDistance", voiceCutoffDistance);
}

void SoundCommonSettings::Drone::Fields(FieldVisitor& f) {
  f("voiceCutoffDistance", voiceCutoffDistance);
  f("voiceRandomGapSec", voiceRandomGapSec);
  f("voiceRandomPercent", voiceRandomPercent);
  f("talkVoiceFilePath", talkVoiceFilePath);
}

void SoundCommonSettings::Bank::Fields(FieldVisitor& f) {
  f("atkBreakVoicePlayCooldownSec", atkBreakVoicePlayCooldownSec);
}

void SoundCommonSettings::Fields(FieldVisitor& f) {
  f("player", player);
  f("drone", drone);
  f("bank", bank);
}

void WalkGroundSeSettings::WalkGroundCharaGroup::Fields(FieldVisitor& f) {
  f("charaId", charaId);
  f("groupId", groupId);
}

void WalkGroundSeSettings::WalkGroundData::Fields(FieldVisitor& f) {
  f("groupId", groupId);
  f("stageMaterial", stageMaterial);
  f("soundFile", soundFile);
}

void WalkGroundSeSettings::Fields(FieldVisitor& f) {
  SoundSettingsBase::Fields(f);
  f("charaGroupList", charaGroupList);
  f("dataList1", dataList1);
  f("dataList2", dataList2);
}

void VoiceCooldownSettings::Fields(FieldVisitor& f) { f("durationDict", durationDict); }

float VoiceCooldownSettings::GetDuration(SoundDefine::SoundMotionGroup motionGroup) const {
  // The keys are text, so the group's number is converted first: a group with the value 3 is
  // looked up as "3".
  const auto found = durationDict.find(std::to_string(static_cast<int32_t>(motionGroup)));
  return found == durationDict.end() ? 0 : found->second;
}

void HomeBgmSettings::TeamBgm::Fields(FieldVisitor& f) {
  f("team", team);
  f("bgmFile", bgmFile);
}

void HomeBgmSettings::Fields(FieldVisitor& f) {
  f("charaChangeBgmFadeOutTimeSec", charaChangeBgmFadeOutTimeSec);
  f("charaChangeBgmFadeInTimeSec", charaChangeBgmFadeInTimeSec);
  f("teamBgms", teamBgms);
}

// Always returns a full path, even for a team that is not listed: that one gets
// "Sound/BGM/Home/home_1file_loop".
std::string HomeBgmSettings::GetBgmPathByTeam(Game::CharacterTeam team) const {
  const auto found = std::ranges::find(teamBgms, team, &TeamBgm::team);
  return "Sound/BGM/Home/" + (found == teamBgms.end() ? "home_1file_loop" : found->bgmFile);
}

namespace {

// These objects are never read; they exist for what their constructors do when the program starts.
// A new settings type needs its own line here.
const RegisteredSettings<BgmSettings> registeredBgm;
const RegisteredSettings<SeSettings> registeredSe;
const RegisteredSettings<VoiceSettings> registeredVoice;
const RegisteredSettings<SoundCommonSettings> registeredCommon;
const RegisteredSettings<WalkGroundSeSettings> registeredFootsteps;
const RegisteredSettings<VoiceCooldownSettings> registeredCooldowns;
const RegisteredSettings<HomeBgmSettings> registeredHomeBgm;

}  // namespace
}  // namespace Qel
