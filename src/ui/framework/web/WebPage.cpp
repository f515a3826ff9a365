/*
 * Shows HTML as scene objects, one for each block that ReadHtml finds, made from a model for its
 * kind. LoadURL fetches the text first, LoadHTML has it already, and both end in Show. Each
 * cancels a running fetch, so a late answer can't replace a newer page. Show sets `address` before
 * it adds blocks, because their links and pictures are resolved against it.
 */
#include "ui/framework/web/WebPage.h"

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/fields/Fields.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/ScrollView.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/web/WebUtility.h"

namespace Qel {
namespace {

const Registered<WebPage> registered;

constexpr double SilenceSeconds = 8;
constexpr size_t LargestPage = 1 << 20;

}  // namespace

void WebPage::Fields(FieldVisitor& f) {
  f("scroll", scroll);
  f("busy", busy);
  f("heading", heading);
  f("paragraph", paragraph);
  f("link", link);
  f("row", row);
  f("picture", picture);
}

void WebPage::LoadURL(std::string url) {
  fetching.Cancel();
  fetching = Fetch(std::move(url)).EndWith(this);
}

void WebPage::LoadHTML(std::string_view html, std::string baseUrl) {
  fetching.Cancel();
  Show(html, std::move(baseUrl));
}

void WebPage::Show(std::string_view html, std::string baseUrl) {
  Clear();
  address = std::move(baseUrl);
  for (const HtmlBlock& block : ReadHtml(Utf8::Repaired(html))) Add(block);
  scroll->SetNormalizedPosition(1, 1);
}

Task<> WebPage::Fetch(std::string url) {
  Clear();
  // This has to follow Clear, which switches the busy sign off.
  busy->SetActive(true);
  std::string html;
  try {
    const HttpResponse answer =
        co_await SendHttp({.url = url, .silenceSeconds = SilenceSeconds, .maxBodySize = LargestPage});
    html = answer.Text();
  } catch (const std::runtime_error& error) {
    Log::Warning("no page at {}: {}", url, error.what());
  }
  // A failed request and an empty answer both end here, and the message is shown as if it were the
  // page.
  if (html.empty()) html = SystemTextMaster::GetText(SystemTextId::TX_NETWORK_URGENT_ERROR_MESSAGE_CONNECTING);
  Show(html, std::move(url));
}

void WebPage::Clear() {
  busy->SetActive(false);
  for (SceneObject& block : scroll->Content().object->Children()) {
    // Add activates what it makes, so active children are the old page's blocks. An inactive one,
    // such as a model kept there, has to survive for the next page.
    if (block.IsActiveSelf()) Destroy(Ref(&block));
  }
}

void WebPage::Add(const HtmlBlock& block) {
  // The order must be that of HtmlBlock::Kind, whose value is the index.
  const Ref<SceneObject> models[] = {heading, paragraph, link, row, picture};
  const Ref<SceneObject> made = Instantiate(*models[size_t(block.kind)], scroll->Content().object);
  made->SetActive(true);
  if (block.kind == HtmlBlock::Kind::Picture) {
    WebUtility::LoadSprite(Resolved(block.address), *made->Get<SpriteImage>(), /*useCache=*/true);
    return;
  }
  if (block.kind == HtmlBlock::Kind::Link) {
    // The target is resolved now and kept by value, since the block is gone by the time of a
    // press.
    made->Get<Button>()->onClick.Add(this, [this, next = Resolved(block.address)] { LoadURL(next); });
  }
  // The model brings the first cell, so three texts need two copies of its first child. The loop
  // below takes one string for each Text it finds, so the model must not hold more of them than
  // the block has texts.
  for (size_t cell = 1; cell < block.texts.size(); ++cell) Instantiate(*made->Child(0), made);
  size_t next = 0;
  for (const Ref<Text>& text : made->GetAllInChildren<Text>(Inactive::Include)) text->SetText(block.texts[next++]);
}

std::string WebPage::Resolved(const std::string& reference) const {
  try {
    // On a page at "/news/a.html", the reference "b.html" leads to "/news/b.html" on the same
    // host.
    return Url::Parse(address).Resolve(reference).Text();
  } catch (const NetError&) {
    return reference;  // and fails like any other address that can't be fetched
  }
}

}  // namespace Qel
