/*
 * Lets a component switch its object's image among listed sprites, and registers a settings asset
 * that holds such a list.
 */
#include "ui/framework/widgets/SpriteHolder.h"

#include "engine/assets/Settings.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

const Registered<SpriteHolder> registered;
const RegisteredSettings<SpriteContainer> registeredSettings;

void SpriteHolder::Fields(FieldVisitor& f) { f("sprites", sprites); }

void SpriteHolder::SetSpriteIndex(int index) {
  if (index < 0 || index >= std::ssize(sprites)) return;
  spriteIndex = index;
  // The object must have a SpriteImage whenever a valid index is given.
  object->Get<SpriteImage>()->SetSprite(sprites[index]);
}

void SpriteContainer::Fields(FieldVisitor& f) { f("spriteList", spriteList); }

}  // namespace Qel
