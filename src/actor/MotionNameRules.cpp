#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

// Settings for tools that import motion clips. The game only has to be able to load them.
namespace Qel {

// Which clips loop, by their names.
struct MotionLoopSettingRule : Asset {
  void Fields(FieldVisitor& f) {
    f("loopNameRuleList", loopNameRuleList);
    f("noLoopNameRuleList", noLoopNameRuleList);
  }

  std::vector<std::string> loopNameRuleList;
  std::vector<std::string> noLoopNameRuleList;
};

// Which clips keep their root's motion out of the pose, and which the rules leave alone, by their names.
struct MotionRootTransformBakeIntoPoseSettingRule : Asset {
  void Fields(FieldVisitor& f) {
    f("rotBakeIntoPoseOffRuleList", rotBakeIntoPoseOffRuleList);
    f("rotBakeIntoPoseIgnoreRuleList", rotBakeIntoPoseIgnoreRuleList);
    f("posYBakeIntoPoseOffRuleList", posYBakeIntoPoseOffRuleList);
    f("posYBakeIntoPoseIgnoreRuleList", posYBakeIntoPoseIgnoreRuleList);
    f("posXZBakeIntoPoseOffRuleList", posXZBakeIntoPoseOffRuleList);
    f("posXZBakeIntoPoseIgnoreRuleList", posXZBakeIntoPoseIgnoreRuleList);
  }

  std::vector<std::string> rotBakeIntoPoseOffRuleList;
  std::vector<std::string> rotBakeIntoPoseIgnoreRuleList;
  std::vector<std::string> posYBakeIntoPoseOffRuleList;
  std::vector<std::string> posYBakeIntoPoseIgnoreRuleList;
  std::vector<std::string> posXZBakeIntoPoseOffRuleList;
  std::vector<std::string> posXZBakeIntoPoseIgnoreRuleList;
};

namespace {

const RegisteredSettings<MotionLoopSettingRule> loopRule;
const RegisteredSettings<MotionRootTransformBakeIntoPoseSettingRule> bakeRule;

}  // namespace
}  // namespace Qel
