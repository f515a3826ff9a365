/*
 * Lists the player's tickets in two groups with a line between them, each row cloned from one
 * template. Prepare loads the ticket counts first, since they help decide which rows appear, and
 * then builds the dialog from top to bottom. The order of its calls is therefore the order on the
 * screen.
 */
#include <array>

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/user/UserData.h"
#include "proto/common.pb.h"
#include "proto/tables/Ticket.pb.h"
#include "ui/framework/dialogs/DialogItemListItem.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class GachaTicketDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override {
    BaseView::Fields(f);
    f("templateItem", templateItem);
    f("line", line);
    f("closeButton", closeButton);
  }

  Ref<DialogItemListItem> templateItem;
  Ref<SceneObject> line;  // between the two groups
  Ref<Button> closeButton;
};

// The player's tickets: those that can always be had, and below a line the others.
class GachaTicketDialogPresenter final : public UnitPresenter<GachaTicketDialogView> {
 private:
  LoadSet RequiredMasterData() const override {
    return {TicketCatalog::I(), Texts(TextType::TextTicket), Texts(TextType::TextUIGacha)};
  }
  void Setup() override { view->closeButton->onClick.Add(this, &GachaTicketDialogPresenter::OnPressBackKey); }

  Task<> Prepare() override {
    if (!co_await UserData::I()->Ticket->Load(/*forceReload=*/false)) throw OpenViewCancelledException();
    co_await ShowGroup(2);
    // Being last at this moment, the line ends up below the rows of type 2 and above those of type
    // 1, which are added after it.
    view->line->SetAsLastSibling();
    co_await ShowGroup(1);
  }

  Task<> ShowGroup(int type) {
    std::vector<const ::Ticket::Item*> rows;
    for (const auto* row : TicketCatalog::I()->List()) {
      // With displayzero off, a ticket held 0 times is left out and one held 3 times is listed.
      if (row->type() == type && (row->displayzero() || CountOf(*row) > 0)) rows.push_back(row);
    }
    // Rows with equal display values keep their catalog order.
    std::ranges::stable_sort(rows, {}, &::Ticket::Item::display);
    SceneObject& pattern = *view->templateItem->object;
    // Copies of an inactive template start inactive, so a row stays unseen while its Setup is
    // awaited.
    pattern.SetActive(false);
    for (const auto* row : rows) {
      ::common::Reward ticket;
      ticket.mutable_ticket()->set_id(row->id());
      ticket.mutable_ticket()->set_count(CountOf(*row));
      const Ref<SceneObject> item = Instantiate(pattern, pattern.Parent());
      co_await item->Get<DialogItemListItem>()->Setup(ticket);
      item->SetActive(true);
    }
  }
  static int CountOf(const ::Ticket::Item& row) {
    // A ticket without an entry in the player's data counts as 0.
    const auto held = UserData::I()->Ticket->Get(row.id());
    return held ? held->count() : 0;
  }
};

namespace {

const Registered<GachaTicketDialogView, GachaTicketDialogPresenter> registered;

}  // namespace
}  // namespace Qel
