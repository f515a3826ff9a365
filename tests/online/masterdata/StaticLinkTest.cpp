/*
 * Follows static links from their row on the home server to the page that opens. Opener records
 * each address with the way it was opened, so the tests can tell the in-app view, the browser and
 * a link that opens nothing apart.
 */
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/net/NetworkConfig.h"
#include "tests/online/masterdata/ServedTest.h"

namespace Qel {
namespace {

using enum IdStaticLink;

struct Opener : Object, ILinkOpener {
  Task<> ShowSimpleWebView(std::string url) override {
    opened.push_back("view " + url);
    return {};
  }
  void OpenBrowser(const std::string& url) override { opened.push_back("browser " + url); }

  std::vector<std::string> opened;
};

class StaticLinks : public ServedTest {
 protected:
  StaticLinks() {
    const Ref<NetworkConfig> network = SceneObject::Create("NetworkConfig")->Add<NetworkConfig>();
    network->OverrideStagingHost(server->Address(), {});
    network->SetWebViewURI("http://home/");
    links.opener = opener.Get();
  }

  StaticLinkCatalog& links = *StaticLinkCatalog::I();
  const Own<Opener> opener = MakeOwn<Opener>();
};

TEST_F(StaticLinks, OpenWhereTheirRowSays) {
  EXPECT_EQ(Await(links.Open(UrlHelp, false)), "");
  Await(links.Open(UrlTermsOfService, true));
  Await(links.Open(UrlContactDataRecovery, false, {{"AB12"}}));
  // The arguments 7 and "b" become 0007b in the address, which goes back to the caller without
  // being opened.
  EXPECT_EQ(Await(links.Open(UrlBulletImage, false, {{7, "b"}})), "http://home/web/bullet/0007b.png");
  EXPECT_EQ(Await(links.Open(static_cast<IdStaticLink>(99), false)), "");
  EXPECT_THAT(opener->opened,
              testing::ElementsAre("view http://home/web/terms", "browser http://home/web/recovery?code=AB12"));
}

TEST_F(StaticLinks, NeverFailAndOpenNoEmptyAddress) {
  EXPECT_EQ(Await(links.GetUrl(UrlBulletImage, true, {{7, "b"}})), "http://home/web/bullet/0007b.png");
  // An argument list that is present but empty leaves {0} in the address instead of failing.
  EXPECT_EQ(Await(links.GetUrl(UrlContactDataRecovery, false, StaticLinkCatalog::Arguments(std::in_place))),
            "http://home/web/recovery?code={0}");

  // Within the minute a load would send no request and so would not meet the fault.
  LetAMinutePass();
  Spoil(HomeServer::Fault::Status{500});
  EXPECT_EQ(Await(links.Open(UrlHelp, true)), "");
  EXPECT_THAT(opener->opened, testing::IsEmpty());
}

}  // namespace
}  // namespace Qel
