/*
 * Each load builds on a simpler one: a sprite needs a texture, a texture needs pixels, and the
 * pixels come from an HTTP response that is decoded in a job. LoadPixels turns errors into an
 * empty result, which the others pass on as null. For an image on the screen, a component on its
 * object keeps the running load, so that a newer URL can cancel it.
 */
#include "online/web/WebUtility.h"

#include "assets/groups/WebRequestUtility.h"
#include "engine/base/Log.h"
#include "engine/crypto/Deflate.h"
#include "engine/net/Http.h"
#include "engine/task/Jobs.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/net/NetworkConfig.h"

namespace Qel {

// Added to an image that was given a URL. A recycled list row gets new URLs faster than they load.
class WebPictureSlot : public Component {
 public:
  void Show(std::string url, SpriteImage& image, bool useCache) {
    loading.Cancel();
    // Only read while nothing is stored. If a second URL comes during a load, the image's alpha is
    // already 0, and storing that would keep it invisible. An alpha of 0.8 survives any number of
    // calls this way.
    if (!visibleAlpha) visibleAlpha = image.GetColor().a;
    image.SetAlpha(0);
    if (!url.empty()) loading = Fill(std::move(url), image, useCache).EndWith(&image);
  }

 private:
  Task<> Fill(std::string url, SpriteImage& image, bool useCache) {
    const AssetRef<Sprite> sprite = co_await WebUtility::LoadSprite(std::move(url), useCache);
    // The image stays hidden and visibleAlpha stays set, so the next Show still knows the alpha to
    // restore.
    if (!sprite) co_return;
    image.SetSprite(sprite);
    image.SetAlpha(*std::exchange(visibleAlpha, std::nullopt));
  }

  std::optional<float> visibleAlpha;  // while the image is hidden
  Task<> loading;
};

namespace {

// Throws if a PNG unpacks to more than any picture of the game needs. Its decoder has no such limit, and would take
// gigabytes for a file of 2 MB.
void CheckUnpackedSize(ByteView file) {
  constexpr size_t MaxBytes = 64 << 20;
  constexpr size_t SignatureBytes = 8, HeadBytes = 8, ChecksumBytes = 4, ZlibHeaderBytes = 2;
  if (!AsText(file).starts_with("\x89PNG")) return;
  Bytes packed;  // the pixels are one stream, in several chunks
  // A chunk is a size and a name of 4 bytes each, the content, and a checksum. A first chunk with
  // 13 bytes of content starts at 8, so the next starts at 8 + 8 + 13 + 4 = 33.
  for (size_t at = SignatureBytes; at + HeadBytes < file.size();) {
    const ByteView head = file.subspan(at, HeadBytes), rest = file.subspan(at + HeadBytes);
    const size_t size = size_t{head[0]} << 24 | size_t{head[1]} << 16 | size_t{head[2]} << 8 | head[3];
    // The size is whatever the file claims, so it is cut to the bytes that are really there.
    const ByteView content = rest.first(std::min(size, rest.size()));
    if (AsText(head).ends_with("IDAT")) packed.insert(packed.end(), content.begin(), content.end());
    at += HeadBytes + size + ChecksumBytes;
  }
  // The unpacked bytes are dropped, as only the exception for exceeding MaxBytes matters here.
  if (packed.size() > ZlibHeaderBytes) Inflate(ByteView(packed).subspan(ZlibHeaderBytes), MaxBytes);
}

Image Decode(const Bytes& file) {
  CheckUnpackedSize(file);
  return Image::Decode(file);
}

}  // namespace

namespace WebUtility {

std::string GetWebURL(std::string url) {
  for (const std::string_view placeholder : {"${BASE_URL}", "{WEBVIEW_URL}"}) {
    for (size_t at = 0; (at = url.find(placeholder, at)) != std::string::npos;) {
      const std::string& base = NetworkConfig::I()->WebViewURI();
      url.replace(at, placeholder.size(), base);
      // Continues behind the inserted address, so a placeholder inside the address itself can't
      // make the loop endless.
      at += base.size();
    }
  }
  return url;
}

Task<std::optional<Image>> LoadPixels(std::string url, bool useCache) {
  HttpRequest request{.url = GetWebURL(url), .silenceSeconds = WebRequestUtility::SilenceSeconds};
  if (!useCache) WebRequestUtility::DisableHttpCaching(request.headers);
  try {
    HttpResponse response = co_await SendHttp(std::move(request));
    // The job is awaited inside the try block, so a runtime_error from decoding ends like a failed
    // download.
    if (response.IsSuccess()) co_return co_await RunJob([file = std::move(response.body)] { return Decode(file); });
    Log::Warning("no picture at {}: {}", url, HttpStatusName(response.status));
  } catch (const std::runtime_error& error) {
    Log::Warning("no picture at {}: {}", url, error.what());
  }
  co_return std::nullopt;
}

Task<AssetRef<Texture>> LoadTexture(std::string url, bool useCache) {
  const std::optional<Image> pixels = co_await LoadPixels(std::move(url), useCache);
  co_return pixels ? MakeAsset<Texture>(*pixels) : nullptr;
}

Task<AssetRef<Sprite>> LoadSprite(std::string url, bool useCache) {
  const AssetRef<Texture> texture = co_await LoadTexture(std::move(url), useCache);
  co_return texture ? MakeAsset<Sprite>(texture) : nullptr;
}

Task<std::map<std::string, AssetRef<Sprite>>> LoadSprites(std::vector<std::string> urls) {
  std::map<std::string, Task<AssetRef<Sprite>>> loads;
  for (const std::string& url : urls) {
    // Every load is created before the first is awaited below, so they don't wait for each other.
    if (!loads.contains(url)) loads[url] = LoadSprite(url, /*useCache=*/false);
  }
  std::map<std::string, AssetRef<Sprite>> sprites;
  for (const auto& [url, load] : loads) {
    const AssetRef<Sprite> sprite = co_await load;
    // A URL that failed keeps its entry, with a null sprite.
    sprites[url] = sprite;
  }
  co_return sprites;
}

void LoadSprite(std::string url, SpriteImage& image, bool useCache) {
  image.object->GetOrAdd<WebPictureSlot>()->Show(std::move(url), image, useCache);
}

}  // namespace WebUtility
}  // namespace Qel
