// The kinds of Tweener, which only templates name.

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/tween/Tweener.h"

namespace Qel {

// Keeps the two ends and blends them, so that a kind only supplies its default ends and a Set that
// writes the value to its object.
template <class Value>
class TweenBetween : public Tweener {
 public:
  void Fields(FieldVisitor& f) override {
    Tweener::Fields(f);
    f("from", from);
    f("to", to);
  }

 protected:
  TweenBetween(Value from, Value to) : from(from), to(to) {}
  virtual void Set(Value value) = 0;

 private:
  // It extrapolates when the ease overshoots: from 10 to 20, a blend of 1.1 gives -1 + 22 = 21.
  void Apply(float blend) final { Set(from * (1 - blend) + to * blend); }

  Value from;
  Value to;
};

// Tweens the anchored position.
class TweenPosition final : public TweenBetween<Vec2> {
 public:
  TweenPosition() : TweenBetween({}, {}) {}
  void Set(Vec2 value) override { RectTransform::Of(*object).SetAnchoredPosition(value); }
};

// Tweens the size delta.
class TweenSize final : public TweenBetween<Vec2> {
 public:
  TweenSize() : TweenBetween({}, {}) {}
  void Set(Vec2 value) override { RectTransform::Of(*object).SetSizeDelta(value); }
};

// Tweens the local scale in x and y; z is set to 1.
class TweenScale final : public TweenBetween<Vec2> {
 public:
  TweenScale() : TweenBetween({0, 0}, {1, 1}) {}
  void Set(Vec2 value) override { object->SetLocalScale({value, 1}); }
};

// Tweens the rotation, in degrees anticlockwise.
class TweenRotation final : public TweenBetween<float> {
 public:
  TweenRotation() : TweenBetween(0, 0) {}
  // The angle is blended as a plain number, not along the shortest arc, so 0 to 720 makes two full
  // turns.
  void Set(float value) override { object->SetLocalRotation(FromEuler({0, 0, value})); }
};

// Tweens the alpha of the object and its descendants.
class TweenAlpha final : public TweenBetween<float> {
 public:
  TweenAlpha() : TweenBetween(0, 1) {}
  // The group is added on first use, so the template needn't have one.
  void Set(float value) override { object->GetOrAdd<CanvasGroup>()->SetAlpha(value); }
};

// Tweens the colour of the Graphic, which has to be on the same object.
class TweenColor final : public TweenBetween<Color> {
 public:
  TweenColor() : TweenBetween({}, {}) {}
  void Set(Color value) override { object->Get<Graphic>()->SetColor(value); }
};

// Tweens the fill amount of the FillableGraphic on the same object.
class TweenFill final : public TweenBetween<float> {
 public:
  TweenFill() : TweenBetween(0, 1) {}
  void Set(float value) override { object->Get<FillableGraphic>()->SetFillAmount(value); }
};

// Nothing else here refers to these classes, so a new kind must be added to this list.
const Registered<TweenPosition, TweenSize, TweenScale, TweenRotation, TweenAlpha, TweenColor, TweenFill> registered;

}  // namespace Qel
