/*
 * Fills the window with one card's full picture. The address comes from the static link catalog,
 * built with the card's id and its address addition, and the picture slot gets the loading task
 * rather than a finished sprite.
 */
#include "home/collection/BulletIllustrationWindow.h"

#include "assets/ResourceManager.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/web/WebUtility.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

const Registered<BulletIllustrationWindow> registered;

// The strings are taken by value because the coroutine goes on after its caller has returned, when
// references to the caller's temporaries would dangle.
Task<AssetRef<Sprite>> LoadIllustration(int64_t bulletId, std::string urlAddition, std::string fallbackPath) {
  const std::string url = co_await StaticLinkCatalog::I()->GetUrl(IdStaticLink::UrlBulletImage, /*load=*/true,
                                                                  {{bulletId, std::move(urlAddition)}});
  // A null sprite means that the web gave nothing, and the asset is loaded only then.
  const AssetRef<Sprite> illustration = co_await WebUtility::LoadSprite(url, /*useCache=*/true);
  if (illustration) co_return illustration;
  co_return co_await ResourceManager::I()->GetOrLoadAsset<Sprite>(fallbackPath, "png");
}

}  // namespace

void BulletIllustrationWindow::Fields(FieldVisitor& f) {
  f("picture", picture.image);
  f("closeButton", closeButton);
  f.Function("Close", &BulletIllustrationWindow::Close);
}

void BulletIllustrationWindow::OnCreate() { closeButton->onClick.Add(this, &BulletIllustrationWindow::Close); }

void BulletIllustrationWindow::Show(const ::BulletData::Item& bullet) {
  // Closing clears the slot through OnDisable, so the picture is asked for again at each opening.
  object->SetActive(true);
  // If the web has no picture, the one on the card is shown.
  picture.Show(
      LoadIllustration(bullet.id(), bullet.imageurladdition(), BulletDataExt::ImagePath(bullet, /*isSmall=*/false)));
}

}  // namespace Qel
