/*
 * Turns a link's id into a web address and opens it. GetUrl finds the row, takes its text and
 * passes that through WebUtility before it fills in the arguments; Open builds on GetUrl and picks
 * the web view or the browser by the row's type. Both send their failures to Swallow, which logs
 * them.
 */
#include "online/masterdata/catalogs/StaticLinkCatalog.h"

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/web/WebUtility.h"
#include "proto/tables/StaticLink.pb.h"

namespace Qel {
namespace {

std::string Filled(std::string_view pattern, const StaticLinkCatalog::Arguments::value_type& arguments) {
  std::vector<FormatArgument> views;
  for (const auto& argument : arguments) std::visit([&](const auto& value) { views.emplace_back(value); }, argument);
  return FormatWith(pattern, views);
}

// Call inside `catch`. A link that fails is not worth a dialog.
void Swallow(IdStaticLink id) {
  try {
    // Rethrows the exception being handled, so that its type can be told apart here. With none
    // being handled, a bare throw ends the program.
    throw;
  } catch (const Cancelled&) {
    // A cancellation isn't a failure of the link, so it goes on to whoever awaits the task.
    throw;
  } catch (const std::exception& error) {
    Log::Warning("link {}: {}", NameOf(id), error.what());
  }
}

}  // namespace

Task<std::string> StaticLinkCatalog::GetUrl(IdStaticLink id, bool load, Arguments arguments) {
  std::string url;
  try {
    if (load) {
      // The row holds only the key of its text, so an address needs both tables.
      co_await Load(/*useCache=*/false);
      co_await ParamTextCatalog::I()->Load(TextType::TextStaticLink, /*useCache=*/false);
    }
    url = WebUtility::GetWebURL(StaticLinkExt::Url(GetById(id)));
    // If Filled throws, the assignment never happens and `url` keeps the unfilled pattern.
    if (arguments) url = Filled(url, *arguments);
  } catch (...) {
    Swallow(id);
  }
  co_return url;
}

Task<std::string> StaticLinkCatalog::Open(IdStaticLink id, bool load, Arguments arguments) {
  const std::string url = co_await GetUrl(id, load, std::move(arguments));
  // GetUrl has already logged why; going on would look up the same row and could log it twice.
  if (url.empty()) co_return url;
  try {
    const auto kind = static_cast<StaticLinkKind>(GetById(id).type());
    // A row of kind None matches neither test, and the caller just gets the address.
    if (kind == StaticLinkKind::View) co_await opener->ShowSimpleWebView(url);
    if (kind == StaticLinkKind::Browser) opener->OpenBrowser(url);
  } catch (...) {
    Swallow(id);
  }
  co_return url;
}

const std::string& StaticLinkExt::Url(const ::StaticLink::Item& link) {
  return TextOf(TextType::TextStaticLink, link.url());
}

}  // namespace Qel
