/*
 * Builds the picture paths of icons, backgrounds, frames and stamps, and sorts the icon rows by
 * their display value in OnResetItems. The four path functions differ only in the kind that they
 * hand to PicturePath.
 */
#include "online/masterdata/catalogs/ProfileCatalogs.h"

#include <fmt/format.h>

#include "proto/tables/ProfileBackground.pb.h"
#include "proto/tables/ProfileFrame.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/ProfileStamp.pb.h"

namespace Qel {
namespace {

// The kind names both the folder and the file, and the id is padded to four digits: "WantedBg" and
// 7 give "UI/WantedBg/ui_WantedBg_0007".
std::string PicturePath(std::string_view kind, int id) { return fmt::format("UI/{0}/ui_{0}_{1:04}", kind, id); }

}  // namespace

void ProfileIconCatalog::OnResetItems() { SortBy(&Item::display); }

std::string ProfileIconExt::ImagePath(const ::ProfileIcon::Item& icon) { return PicturePath("AccountIcon", icon.id()); }

std::string ProfileBackgroundExt::ImageFilePath(const ::ProfileBackground::Item& background) {
  return PicturePath("WantedBg", background.id());
}

std::string ProfileFrameExt::ImageFilePath(const ::ProfileFrame::Item& frame) {
  return PicturePath("WantedFlame", frame.id());
}

std::string ProfileStampExt::ImageFilePath(const ::ProfileStamp::Item& stamp) {
  return PicturePath("WantedStamp", stamp.id());
}

}  // namespace Qel
