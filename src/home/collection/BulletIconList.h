#pragma once

#include <functional>
#include <string>
#include <vector>

#include "home/collection/BulletMenuSaveData.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

class BulletIcon;
class Text;

struct BulletParams {
  int32_t id = 0;
  bool isNew = false;
};

// A row of cards, or the heading of those that follow.
struct BulletIconRowModel {
  std::string heading;
  std::vector<BulletParams> bulletList;  // empty in a heading
};

// The template of a heading names only `heading`, and that of a row of cards only `icons`.
class BulletIconRow final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const BulletIconRowModel& row) const;

  std::vector<Ref<BulletIcon>> icons;

 private:
  Ref<Text> heading;
};

// All cards that there are, by how the player gets them. The bullets of the UserData must be loaded.
class BulletIconList final : public RowList<BulletIconRowModel, BulletIconRow> {
 public:
  void ShowCollection(const BulletMenuSaveData& saved);

 private:
  int KindOf(const BulletIconRowModel& row) const override { return row.bulletList.empty() ? 1 : 0; }
};

}  // namespace Qel
