#pragma once

#include "engine/app/Screen.h"
#include "engine/input/InputScript.h"
#include "engine/ui/canvas/Canvas.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// Adds to a fixture a canvas whose units are the screen's pixels.
template <class Base = EngineTest>
class InterfaceTest : public Base {
 protected:
  using Base::Base;

  // `children` is what stands between the brackets of a template's list of them.
  void Show(std::string_view children) {
    canvas = Instantiate(
        this->ParseTemplate(fmt::format(R"({{"components": {{"Canvas": {{}}}}, "children": [{}]}})", children)));
    this->RunFrames();
  }
  Ref<SceneObject> Find(std::string_view name) const { return canvas->FindDeepChild(name); }
  template <class T>
  Ref<T> Find(std::string_view name) const {
    return Find(name)->template Get<T>();
  }
  // On the screen, in whole pixels.
  Rect PlaceOf(std::string_view name) const {
    const Rect bounds = Find<RectTransform>(name)->ScreenBounds();
    return Rect::MinMax(glm::round(bounds.Min()), glm::round(bounds.Max()));
  }
  void Play(const std::string& script) { this->Await(InputScript::Play("patience 1\n" + script)); }
  static void ResizeScreen(Vec2Int size) { Screen::I()->Reshape(size, Rect::MinMax({}, size)); }

  Ref<SceneObject> canvas;
};

// The same without a picture, on a screen of 1000 by 1000.
class SquareScreenTest : public InterfaceTest<> {
 protected:
  SquareScreenTest() { ResizeScreen({1000, 1000}); }
};

inline void PrintTo(const Rect& rect, std::ostream* out) {
  *out << fmt::format("[{}, {}, {}, {}]", rect.x, rect.y, rect.width, rect.height);
}

}  // namespace Qel
