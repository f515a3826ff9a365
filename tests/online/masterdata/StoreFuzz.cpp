#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "online/masterdata/LoadSets.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "tests/online/masterdata/Rows.h"

// The first byte chooses the catalogue that gets the rest as its body. The same bytes then serve as a description.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  if (size == 0) return 0;
  Log::SetThreshold(Log::Level::Error);
  const ByteView rest(data + 1, size - 1);
  const LoadSet all = LoadSets::AllParams();
  try {
    all[data[0] % all.size()]->Accept(rest);
  } catch (const ParamException&) {
  }

  if (std::ranges::all_of(rest, isascii)) {
    BulletSkillCatalog::I()->Accept(AsBytes({"\x12\x00", 2}));  // one row, of zeros
    GiveTexts(TextType::TextBullet, {{"D", "{param" + std::string(AsText(rest))}});
    ::BulletData::Item bullet;
    bullet.set_description(KeyHash("D"));
    BulletDataExt::Description(bullet);
  }
  Frame::Shutdown();
  return 0;
}
