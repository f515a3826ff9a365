#pragma once

#include <string>

#include "online/masterdata/Catalog.h"

// What players decorate their profiles and wanted posters with.
namespace Qel {

// The account icons, sorted in display order.
class ProfileIconCatalog final : public Service<ProfileIconCatalog, SortedCatalog<::ProfileIcon::Store>> {
 private:
  void OnResetItems() override;
};

using ProfileBackgroundCatalog = PlainCatalog<::ProfileBackground::Store>;
using ProfileFrameCatalog = PlainCatalog<::ProfileFrame::Store>;
using ProfilePoseCatalog = PlainCatalog<::ProfilePose::Store>;
using ProfileStampCatalog = PlainCatalog<::ProfileStamp::Store>;

namespace ProfileIconExt {
std::string ImagePath(const ::ProfileIcon::Item& icon);
}

namespace ProfileBackgroundExt {
std::string ImageFilePath(const ::ProfileBackground::Item& background);
}

namespace ProfileFrameExt {
std::string ImageFilePath(const ::ProfileFrame::Item& frame);
}

namespace ProfileStampExt {
std::string ImageFilePath(const ::ProfileStamp::Item& stamp);
}

}  // namespace Qel
