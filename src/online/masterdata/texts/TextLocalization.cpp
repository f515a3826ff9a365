/*
 * Puts a localized text into a label in place of the template's. OnEnable finds the label and
 * starts ReplaceTextAsync, which loads the type's texts if they aren't there and then sets the
 * label.
 */
#include "online/masterdata/texts/TextLocalization.h"

#include <utility>

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {

template <>
struct FieldKind<TextLocalization::Key> {
  static void Read(TextLocalization::Key& key, const Json& json, FieldReader& reader) {
    if (json.IsText()) {
      key.hash = KeyHash(json.AsText());
    } else {
      FieldKind<int32_t>::Read(key.hash, json, reader);
    }
  }
  // The name isn't kept, so a key that was read as a name is written back as a number.
  static Json Write(TextLocalization::Key key, const FieldWriter&) { return key.hash; }
};

namespace {

const Registered<TextLocalization> registered;

}  // namespace

void TextLocalization::Fields(FieldVisitor& f) {
  f("text", text);
  f("textType", textType);
  f("hashKey", hashKey);
}

// Code that adds this component sets the label after OnEnable: OnStart then sees it.
void TextLocalization::OnEnable() {
  // A hash of 0 stands for a key that isn't set yet. The label is then not looked up, and OnStart
  // tries again.
  if (!text && hashKey.hash != 0) text = object->Get<Text>();
  // The flag is set only once there is a label, and before the task starts, so a later enabling
  // doesn't start another. It stays set if the loading fails.
  if (text && !std::exchange(replaced, true)) ReplaceTextAsync().Ignore();
}

Task<> TextLocalization::ReplaceTextAsync() {
  if (!ParamTextCatalog::I()->IsLoaded(textType)) {
    const Outcome<void> loaded = co_await Try(ParamTextCatalog::I()->Load(textType, /*useCache=*/false));
    if (!loaded) co_return;
  }
  // `text` may have changed while the load was awaited, so it is tested again.
  if (text) text->SetText(TextOf(textType, hashKey.hash));
}

}  // namespace Qel
