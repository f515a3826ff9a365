/*
 * Holds the address of the master data server and the language of the texts. The language option
 * is checked at startup and then overrides the configured language in OnCreate. The address stays
 * empty until SetHostToURI is called, and RequestFor in the exchange throws until then.
 */
#include "online/masterdata/MasterConfig.h"

#include <fmt/format.h>

#include "engine/app/Option.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<MasterConfig> registered;

constexpr int HttpPort = 80;

Option languageOption("language", "jp|us", "the language of the texts: Japanese or English");

// Checked before the managers are created, which would only log the error and continue.
const FramePass checking(FrameStage::Startup, "MasterConfig", [] {
  // The default lets a start without the option pass the check.
  const std::string name = languageOption.Text("jp");
  if (name != "jp" && name != "us") throw UsageError("--language: expected jp or us");
});

}  // namespace

void MasterConfig::OnCreate() {
  // Without the option, the language from the fields stays.
  if (languageOption) language = languageOption.Text() == "us" ? ParamLanguage::US : ParamLanguage::JP;
}

ParamLanguage MasterConfig::Language() {
  const Ref<MasterConfig> config = I();
  return config ? config->language : ParamLanguage::JP;
}

bool MasterConfig::AvoidsCache() {
  const Ref<MasterConfig> config = I();
  return config && config->avoidCache;
}

void MasterConfig::SetHostToURI(bool ssl, std::string_view baseHost, int port) {
  // The closing slash is needed, as the exchange appends "param/" directly.
  masterDataURI = fmt::format("{}://{}:{}/public/master_data/", ssl ? "https" : "http", baseHost, port);
}

void MasterConfig::InitServerSetting() {
  // With no host of its own, a battle server keeps the address set before.
  if (GameManager::IsServer() && !battleServerHost.empty()) SetHostToURI(/*ssl=*/false, battleServerHost, HttpPort);
}

void MasterConfig::Fields(FieldVisitor& f) {
  f("battleServerHost", battleServerHost);
  f("languate", language);
  f("avoidCache", avoidCache);
}

}  // namespace Qel
