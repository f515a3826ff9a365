#include "online/masterdata/MasterConfig.h"

#include <fmt/format.h>

#include "engine/fields/Fields.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<MasterConfig> registered;

constexpr int HttpPort = 80;

}  // namespace

ParamLanguage MasterConfig::Language() {
  const Ref<MasterConfig> config = I();
  return config ? config->language : ParamLanguage::JP;
}

bool MasterConfig::AvoidsCache() {
  const Ref<MasterConfig> config = I();
  return config && config->avoidCache;
}

void MasterConfig::SetHostToURI(bool ssl, std::string_view baseHost, int port) {
  masterDataURI = fmt::format("{}://{}:{}/public/master_data/", ssl ? "https" : "http", baseHost, port);
}

void MasterConfig::InitServerSetting() {
  if (GameManager::IsServer() && !battleServerHost.empty()) SetHostToURI(false, battleServerHost, HttpPort);
}

void MasterConfig::Fields(FieldVisitor& f) {
  f("battleServerHost", battleServerHost);
  f("languate", language);
  f("avoidCache", avoidCache);
}

}  // namespace Qel
