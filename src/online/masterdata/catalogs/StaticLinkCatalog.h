#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "online/masterdata/Catalog.h"

namespace Qel {

enum class IdStaticLink : int {
  UrlActSpecifiedCommercialTransactions,
  UrlActProtectionPersonalInformation,
  UrlLootBoxSalesPolicy,
  UrlHelp,
  UrlContact,              // inquiry code, versions, memory, graphics memory, language, device, system
  UrlContactDataRecovery,  // inquiry code
  UrlCreditTitle,
  UrlTermsOfService,
  UrlActPaymentServices,
  UrlOfficialTwitter,
  UrlOfficialYoutube,
  UrlHelpBullet,
  UrlGangIntroduction,  // the gang's id, nameElement and imageUrlAddition
  UrlBulletImage,       // the bullet's id and imageUrlAddition
  UrlOfficialMirrativDelivery,
  UrlOfficialMildomDelivery,
  UrlJyrnOfficial,
  UrlAppStore,
  UrlPlayStore,
  UrlAmazonAppStore,
  UrlOperatingGuide,
  UrlOfficialMirrativAudience,
  UrlOfficialMildomAudience,
};

// Where a link opens: in the game's web view, in the system's browser, or not at all.
enum class StaticLinkKind : int { View, Browser, None };

// What shows web pages. An Object that can puts itself into StaticLinkCatalog::opener.
class ILinkOpener {
 public:
  // Ends when the view has been closed.
  virtual Task<> ShowSimpleWebView(std::string url) = 0;
  virtual void OpenBrowser(const std::string& url) = 0;

 protected:
  ~ILinkOpener() = default;
};

// The fixed web links. A link's address is a text, and may be a pattern for the arguments that IdStaticLink names.
class StaticLinkCatalog final : public Service<StaticLinkCatalog, Catalog<::StaticLink::Store>> {
 public:
  // If this is nullopt (unlike an empty list), the address is used as it is and not as a pattern.
  using Arguments = std::optional<std::vector<std::variant<int64_t, std::string>>>;

  const Item* FindById(IdStaticLink id) const { return Catalog::FindById(static_cast<int>(id)); }
  const Item& GetById(IdStaticLink id) const { return Catalog::GetById(static_cast<int>(id)); }

  // With `load`, the links and their texts are brought up to date first. Neither fails: the address is empty if the
  // link can't be loaded, and is left as it stands if it doesn't fit the arguments.
  Task<std::string> GetUrl(IdStaticLink id, bool load, Arguments arguments = {});
  // Ends when the web view has been closed.
  Task<std::string> Open(IdStaticLink id, bool load, Arguments arguments = {});

  Ref<ILinkOpener> opener;  // while it is empty, Open only logs that it could not
};

namespace StaticLinkExt {

// As it stands in the texts.
const std::string& Url(const ::StaticLink::Item& link);

}  // namespace StaticLinkExt
}  // namespace Qel
