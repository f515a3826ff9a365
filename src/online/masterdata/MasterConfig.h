#pragma once

#include <string>
#include <string_view>

#include "core/Singleton.h"
#include "online/masterdata/texts/ParamLanguage.h"

namespace Qel {

// The settings of the master data: where its server is, and the language of the texts. One of the managers.
class MasterConfig : public Singleton<MasterConfig> {
 public:
  // These two give the defaults while there is no MasterConfig.
  static ParamLanguage Language();
  static bool AvoidsCache();

  // The home connection calls it with its own host.
  void SetHostToURI(bool ssl, std::string_view baseHost, int port);
  // At the start of a battle: a battle server that has a host of its own for the tables turns to that one.
  void InitServerSetting();
  const std::string& MasterDataURI() const { return masterDataURI; }

  void Fields(FieldVisitor& f) override;

  ParamLanguage language = ParamLanguage::JP;  // a text catalogue keeps the one that it was made with
  bool avoidCache = false;                     // asks the server even where the caller would take what is loaded

 private:
  void OnCreate() override;

  std::string battleServerHost;  // reached by plain HTTP
  std::string masterDataURI;
};

}  // namespace Qel
