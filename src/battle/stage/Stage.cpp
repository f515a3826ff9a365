/*
 * Registers the stage's marker components and names their fields for a FieldVisitor; the markers
 * carry data for other code and do nothing themselves here.
 */
#include "battle/stage/Stage.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<Stage, GreetingArea, MinimapSwitchingArea> registered;

}  // namespace

void Stage::Fields(FieldVisitor& f) { f("stageSettings", stageSettings); }

void GreetingArea::Fields(FieldVisitor& f) {
  f("busRoute", busRoute);
  f("isResultArea", isResultArea);
}

void MinimapSwitchingArea::Fields(FieldVisitor& f) { f("areaName", areaName); }

}  // namespace Qel
