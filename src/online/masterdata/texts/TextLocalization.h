#pragma once

#include <cstdint>

#include "engine/scene/Component.h"
#include "online/masterdata/texts/TextType.h"

namespace Qel {

class Text;

// Fills a label from the texts, once, and loads them if need be. Until then, and if that fails, the label keeps what
// its template says. It stands beside the label in a screen's template.
class TextLocalization : public Component {
 public:
  // A template gives the key's name, or its hash.
  struct Key {
    int32_t hash = 0;
  };

  void Fields(FieldVisitor& f) override;

  Ref<Text> text;  // if empty, the one on the same object
  TextType textType = TextType::TextAccount;
  Key hashKey;

 private:
  void OnEnable() override;
  void OnStart() override { OnEnable(); }
  Task<> ReplaceTextAsync();

  bool replaced = false;
};

}  // namespace Qel
