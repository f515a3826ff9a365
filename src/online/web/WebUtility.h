#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/gpu/Image.h"
#include "engine/object/Asset.h"
#include "engine/task/Task.h"

namespace Qel {

class Sprite;
class SpriteImage;
class Texture;

// Loads pictures by URL: banners, news, shop art. Only "http" and "https" are fetched. A load returns nothing if the
// download fails or is not a picture. Without `useCache`, HTTP caches are bypassed.
namespace WebUtility {

// Replaces "${BASE_URL}" and "{WEBVIEW_URL}" with the address of the web pages. The loads call this themselves.
std::string GetWebURL(std::string url);

Task<std::optional<Image>> LoadPixels(std::string url, bool useCache);
Task<AssetRef<Texture>> LoadTexture(std::string url, bool useCache);
Task<AssetRef<Sprite>> LoadSprite(std::string url, bool useCache);
// All at once, each address once.
Task<std::map<std::string, AssetRef<Sprite>>> LoadSprites(std::vector<std::string> urls);

// Hides `image` until the picture is there. A later call for the same image takes the place of this one.
void LoadSprite(std::string url, SpriteImage& image, bool useCache);

}  // namespace WebUtility
}  // namespace Qel
