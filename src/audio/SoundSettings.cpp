#include "audio/SoundSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {

template <class Data>
void SoundSettings<Data>::Fields(FieldVisitor& f) {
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
  f("charaGroupList", charaGroupList);
  f("dataList1", dataList1);
  f("dataList2", dataList2);
}

void VoiceCooldownSettings::Fields(FieldVisitor& f) { f("durationDict", durationDict); }

float VoiceCooldownSettings::GetDuration(SoundDefine::SoundMotionGroup motionGroup) const {
  const auto found = durationDict.find(std::to_string(static_cast<int32_t>(motionGroup)));
  return found == durationDict.end() ? 0 : found->second;
}

namespace {

const RegisteredSettings<BgmSettings> registeredBgm;
const RegisteredSettings<SeSettings> registeredSe;
const RegisteredSettings<VoiceSettings> registeredVoice;
const RegisteredSettings<SoundCommonSettings> registeredCommon;
const RegisteredSettings<WalkGroundSeSettings> registeredFootsteps;
const RegisteredSettings<VoiceCooldownSettings> registeredCooldowns;

}  // namespace
}  // namespace Qel
