#pragma once

#include <string>
#include <vector>

#include "audio/PitchInfo.h"
#include "engine/base/Hash.h"
#include "engine/base/Math.h"
#include "engine/object/Asset.h"

// The events that are placed on the times of a character's clips. See docs/animation.md.
namespace Qel {

class FieldVisitor;
class SceneObject;

enum class EventFlag : uint32_t {
  None = 0,
  OnlyManual = 1,  // only for the player who has the cockpit
  Once = 2,        // only in the first pass of a loop
  OnlyRemote = 4,
  OnlyTarget = 8,
  AddEnchantName = 16,  // the owner's status effects add suffixes to the effect's name
};

// How something that an event places follows its bone.
enum class HeroAttachType {
  None,           // at the root, with the offset in the world's axes
  All,            // moves and turns with the bone
  Position,       // at the bone, with offset and rotation in the root's axes
  LocalPosition,  // the same, with the offset in the bone's axes
};

// What all motion events have. `type` selects the action; an event of the wrong class for its type does nothing.
struct TimelineEvent {
  static constexpr std::string_view BoneBattleCamera = "BattleCamera";
  static constexpr std::string_view BoneCamera = "Camera";
  static constexpr std::string_view BoneCanvasBattle = "CanvasBattle";

  virtual ~TimelineEvent() = default;
  void Fields(FieldVisitor& f);

  static bool IsEventFlag(uint32_t flags, EventFlag wanted) {
    return (flags & static_cast<uint32_t>(wanted)) == static_cast<uint32_t>(wanted);
  }
  bool IsEventFlag(EventFlag wanted) const { return IsEventFlag(flag, wanted); }

  int id = 0;
  std::string anim;  // the clip's name
  float time = 0;    // in frames of that clip
  uint32_t flag = 0;
  int type = 0;
  int layer = -1;  // negative for every layer
};

// An effect, placed relative to a bone.
struct HeroPosEvent : TimelineEvent {
  void Fields(FieldVisitor& f);

  std::string name;       // the effect's path
  std::string base_bone;  // empty for the root
  Vec3 offset;
  Vec3 offrot;  // degrees
  Vec3 offscale{1, 1, 1};
  float particle_scale = 1;
  bool is_attach = false;
  HeroAttachType attach_type = HeroAttachType::All;
  int quality_level = 2;  // the lowest graphics level that shows it, from 0 to 4
  int override_id = 0;
};

// The moment at which an attack or a skill takes effect.
struct HeroAttackEvent : HeroPosEvent {
  enum class AttackType { Legacy, Weapon, Melee, GangAction, GangSkill };
  void Fields(FieldVisitor& f);

  AttackType attack_type = AttackType::Legacy;
  int skill_index = 0;  // for Legacy: 0 the current weapon, 1 the gang action, 2 the melee attack
  float atk_rate = 1;
  int atk_attr = 0;
};

// A sound effect or a voice.
struct HeroSoundEvent : TimelineEvent {
  void Fields(FieldVisitor& f);

  std::string name;       // for a voice, empty picks one of `group_id`
  std::string base_bone;  // empty for the head
  Vec3 offset;
  PitchInfo pitch_info;
  uint8_t extra_play = 0;  // 1 and 2 are the two footsteps, whose files depend on the ground
  bool isLoop = false;     // it ends with its animator state
  std::string outro_name;
  int cooldown_id = 0;
  int group_id = 0;
  int override_id = 0;

  // Not stored: what has fired it, in the copy that a receiver gets.
  int32_t stateShortNameHash = 0;
  int playedLayer = -1;
};

struct HeroTrgEvent : TimelineEvent {};

// A command with parameters.
struct HeroParamEvent : TimelineEvent {
  void Fields(FieldVisitor& f);

  std::string command;
  std::vector<std::string> s_param;
  std::vector<int> i_param;
  std::vector<float> f_param;
};

// One half of a pair of commands. It acts like any other command of its type.
struct HeroContinueParamEvent : HeroParamEvent {
  void Fields(FieldVisitor& f);

  int pair_id = 0;
  bool is_on = false;
  bool revert_when_off = false;
};

struct HeroFacialEvent : TimelineEvent {
  enum class Type { Set, Reset, Default, DefOnce };
  void Fields(FieldVisitor& f);

  Type set_type = Type::Set;
  int facial_id = 0;
  int face_index = 0;
};

// From here on the player may cut the motion short.
struct HeroCancelableEvent : TimelineEvent {
  void Fields(FieldVisitor& f);

  int cancelAttr = 0;  // by what: 1 aim, 2 dash, 4 dodge, 8 gang action, 16 special skill
};

struct HeroColorEvent : TimelineEvent {
  void Fields(FieldVisitor& f);

  Color color;
  float duration = 0;  // seconds; 0 or less lasts until a reset
  bool isReset = false;
};

// All motion events of one character. Every body of that character shares it, and none changes it.
class TimelineEventAsset : public Asset {
 public:
  void Fields(FieldVisitor& f);
  // Groups the events by clip. Call it again after changing a list.
  void AfterRead();
  // By time; null if the clip has none.
  const std::vector<const TimelineEvent*>* EventsOf(std::string_view clipName) const;

  std::string ShortName;
  std::vector<HeroPosEvent> m_posEvents;
  std::vector<HeroSoundEvent> m_soundEvents;
  std::vector<HeroTrgEvent> m_trgEvents;
  std::vector<HeroParamEvent> m_paramEvents;
  std::vector<HeroContinueParamEvent> m_continueParamEvents;
  std::vector<HeroFacialEvent> m_facialEvents;
  std::vector<HeroAttackEvent> m_attackEvents;
  std::vector<HeroCancelableEvent> m_cancelableEvents;
  std::vector<HeroColorEvent> m_colorEvents;

 private:
  TextMap<std::vector<const TimelineEvent*>> eventsByClip;
};

}  // namespace Qel
