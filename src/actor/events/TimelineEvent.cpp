/*
 * Names the stored fields of the motion events for a FieldVisitor and finds the events of a clip.
 * Once the lists are filled, AfterRead builds an index from clip name to pointers into them,
 * sorted by time, and EventsOf answers from it. The pointers hold only while the lists stay as
 * they are.
 */
#include "actor/events/TimelineEvent.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<TimelineEventAsset> registered;

}  // namespace

void TimelineEvent::Fields(FieldVisitor& f) {
  f("id", id);
  f("anim", anim);
  f("time", time);
  f("flag", flag);
  f("type", type);
  f("layer", layer);
}

void HeroPosEvent::Fields(FieldVisitor& f) {
  // Fields is not virtual and hides the base's, so the base is called by name, here and in the
  // structs below. Without it `anim` would stay empty, and AfterRead would file the event under no
  // clip.
  TimelineEvent::Fields(f);
  f("name", name);
  f("base_bone", base_bone);
  f("offset", offset);
  f("offrot", offrot);
  f("offscale", offscale);
  f("particle_scale", particle_scale);
  f("is_attach", is_attach);
  f("attach_type", attach_type);
  f("quality_level", quality_level);
  f("override_id", override_id);
}

void HeroAttackEvent::Fields(FieldVisitor& f) {
  HeroPosEvent::Fields(f);
  f("attack_type", attack_type);
  f("skill_index", skill_index);
  f("atk_rate", atk_rate);
  f("atk_attr", atk_attr);
}

void HeroSoundEvent::Fields(FieldVisitor& f) {
  TimelineEvent::Fields(f);
  f("name", name);
  f("base_bone", base_bone);
  f("offset", offset);
  f("pitch_info", pitch_info);
  f("extra_play", extra_play);
  f("isLoop", isLoop);
  f("outro_name", outro_name);
  f("cooldown_id", cooldown_id);
  f("group_id", group_id);
  f("override_id", override_id);
}

void HeroParamEvent::Fields(FieldVisitor& f) {
  TimelineEvent::Fields(f);
  f("command", command);
  f("s_param", s_param);
  f("i_param", i_param);
  f("f_param", f_param);
}

void HeroContinueParamEvent::Fields(FieldVisitor& f) {
  HeroParamEvent::Fields(f);
  f("pair_id", pair_id);
  f("is_on", is_on);
  f("revert_when_off", revert_when_off);
}

void HeroFacialEvent::Fields(FieldVisitor& f) {
  TimelineEvent::Fields(f);
  f("set_type", set_type);
  f("facial_id", facial_id);
  f("face_index", face_index);
}

void HeroCancelableEvent::Fields(FieldVisitor& f) {
  TimelineEvent::Fields(f);
  f("cancelAttr", cancelAttr);
}

void HeroColorEvent::Fields(FieldVisitor& f) {
  TimelineEvent::Fields(f);
  f("color", color);
  f("duration", duration);
  f("isReset", isReset);
}

void TimelineEventAsset::Fields(FieldVisitor& f) {
  f("ShortName", ShortName);
  f("m_posEvents", m_posEvents);
  f("m_soundEvents", m_soundEvents);
  f("m_trgEvents", m_trgEvents);
  f("m_paramEvents", m_paramEvents);
  f("m_continueParamEvents", m_continueParamEvents);
  f("m_facialEvents", m_facialEvents);
  f("m_attackEvents", m_attackEvents);
  f("m_cancelableEvents", m_cancelableEvents);
  f("m_colorEvents", m_colorEvents);
}

void TimelineEventAsset::AfterRead() {
  // Old entries may point at elements that have moved, and would otherwise be there twice.
  eventsByClip.clear();
  // The lists hold different types, so each is walked in turn and its elements are kept as
  // pointers to their common base. Taking them by reference matters: the address of a copy would
  // not last.
  const auto group = [this](const auto&... lists) {
    (std::ranges::for_each(lists, [this](const TimelineEvent& event) { eventsByClip[event.anim].push_back(&event); }),
     ...);
  };
  group(m_posEvents, m_soundEvents, m_trgEvents, m_paramEvents, m_continueParamEvents, m_facialEvents, m_attackEvents,
        m_cancelableEvents, m_colorEvents);
  // The sort is not stable, so events of one clip at the same time have no fixed order.
  for (auto& [clip, events] : eventsByClip) std::ranges::sort(events, {}, &TimelineEvent::time);
}

const std::vector<const TimelineEvent*>* TimelineEventAsset::EventsOf(std::string_view clipName) const {
  // The result is good until AfterRead runs again.
  const auto found = eventsByClip.find(clipName);
  return found == eventsByClip.end() ? nullptr : &found->second;
}

}  // namespace Qel
