#include "battle/pad/UIBattleVirtualPad.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "shell/storage/LocalSaveData.h"

namespace Qel {
namespace {

// In how many battles the player has made each gesture with one device. It counts no further than they have to.
struct Practice {
  static constexpr int32_t BattlesToLearn = 2;

  void Fields(FieldVisitor& f) {
    f("walk", walk);
    f("aim", aim);
    f("dash", dash);
    f("dodge", dodge);
  }
  bool IsDone() const { return std::min({walk, aim, dash, dodge}) >= BattlesToLearn; }

  int32_t walk = 0;
  int32_t aim = 0;
  int32_t dash = 0;
  int32_t dodge = 0;
};

struct PadPractice : LocalSaveData<PadPractice> {
  static constexpr std::string_view SaveDataKey = "PadPractice";
  void Fields(FieldVisitor& f) {
    f("keys", keys);
    f("touch", touch);
  }

  Practice keys;
  Practice touch;
};

}  // namespace

// Names the pad's gestures for the device in use: for keys at first and after any use of a key or the mouse, and for
// touch after a touch on the screen. Whoever has made them all in two battles sees no hint any more.
class ControlsHint final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("pad", pad);
    f("portrait", portrait);
    f("landscape", landscape);
  }

  void FrameStep() override {
    const bool isTouchInUse = Input::I()->IsTouchInUse();
    const bool isPortrait = Screen::I()->Orientation() == ScreenOrientation::Portrait;
    for (const Texts* texts : {&portrait, &landscape}) {
      const bool isCurrent = (texts == &portrait) == isPortrait;
      texts->keys->SetActive(isCurrent && !isTouchInUse && !practice.keys.IsDone());
      texts->touch->SetActive(isCurrent && isTouchInUse && !practice.touch.IsDone());
    }
  }

 private:
  struct Texts {
    void Fields(FieldVisitor& f) {
      f("keys", keys);
      f("touch", touch);
    }

    Ref<SceneObject> keys;
    Ref<SceneObject> touch;
  };

  void OnCreate() override {
    practice = practiceBefore = PadPractice::Load();
    pad->InputActorPadVector.Add(this, [this](const UIBattleVirtualPad::ActorPadVector& stick) {
      if (stick.isInputWalk) Count(&Practice::walk);
    });
    pad->InputActorPadFlick.Add(this, [this] { Count(&Practice::dodge); });
    pad->InputActorPadLongTouchEnter.Add(this, [this](bool isDash, bool isGangAction) {
      if (!isGangAction) Count(isDash ? &Practice::dash : &Practice::aim);
    });
  }

  void Count(int32_t Practice::* gesture) {
    const auto device = Input::I()->IsTouchInUse() ? &PadPractice::touch : &PadPractice::keys;
    const int32_t before = practiceBefore.*device.*gesture;
    int32_t& battles = practice.*device.*gesture;
    if (battles > before || before >= Practice::BattlesToLearn) return;
    ++battles;
    practice.Save();
  }

  Ref<UIBattleVirtualPad> pad;
  Texts portrait;
  Texts landscape;

  PadPractice practice;
  PadPractice practiceBefore;  // this battle
};

namespace {
const Registered<ControlsHint> registered;
}  // namespace

}  // namespace Qel
