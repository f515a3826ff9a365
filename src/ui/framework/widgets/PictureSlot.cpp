/*
 * Loads a picture in the background and puts it into an image. Each way of loading ends in Show,
 * which clears the slot and then starts PutInto as the one running load; that task turns the image
 * on when a sprite has come.
 */
#include "ui/framework/widgets/PictureSlot.h"

#include "assets/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/web/WebUtility.h"

namespace Qel {
namespace {

Task<AssetRef<Sprite>> LoadEither(std::string path, std::string fallbackPath) {
  const AssetRef<Sprite> sprite = co_await ResourceManager::I()->GetOrLoadAsset<Sprite>(path, "png");
  // The fallback is tried only when the first load returns nothing, not when it throws.
  if (sprite || fallbackPath.empty()) co_return sprite;
  co_return co_await ResourceManager::I()->GetOrLoadAsset<Sprite>(fallbackPath, "png");
}

Task<> PutInto(Ref<SpriteImage> image, Task<AssetRef<Sprite>> picture) {
  // Try turns an exception into a result, so a failed load is logged and whoever awaits Loading()
  // sees a normal end.
  const auto sprite = co_await Try(std::move(picture));
  if (const auto* error = sprite.FailedWith<std::exception>()) Log::Warning("no picture: {}", error->what());
  // The image is tested after the wait, as it may be gone by then.
  if (!sprite || !*sprite.value || !image) co_return;
  image->SetSprite(*sprite.value);
  image->SetEnabled(true);
}

}  // namespace

void PictureSlot::Load(std::string path, std::string fallbackPath) {
  if (path.empty()) return Clear();
  Show(LoadEither(std::move(path), std::move(fallbackPath)));
}

void PictureSlot::LoadFromWeb(std::string url) {
  if (url.empty()) return Clear();
  Show(WebUtility::LoadSprite(std::move(url), /*useCache=*/false));
}

void PictureSlot::Show(Task<AssetRef<Sprite>> picture) {
  Clear();
  loading = PutInto(image, std::move(picture));
}

void PictureSlot::Clear() {
  // Cancelled first, so that an older load can't fill the image after it has been emptied.
  loading.Cancel();
  image->SetEnabled(false);
  image->SetSprite(nullptr);
}

}  // namespace Qel
