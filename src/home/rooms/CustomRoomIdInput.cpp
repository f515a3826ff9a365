/*
 * Fills a small form with a room id and an audience switch from its input, and turns what the form
 * holds when the button is pressed into a join request for the handler.
 */
#include "home/rooms/CustomRoomIdInput.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

const Registered<CustomRoomIdInputView, CustomRoomIdInputPresenter> registered;

}  // namespace

void CustomRoomIdInputView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("iptRoomId", iptRoomId);
  f("btnSubmit", btnSubmit);
  f("btnCancel", btnCancel);
  f("tglAudience", tglAudience);
}

LoadSet CustomRoomIdInputPresenter::RequiredMasterData() const { return {Texts(TextType::TextUICustomRoomIdInput)}; }

void CustomRoomIdInputPresenter::Setup() {
  view->iptRoomId->SetText(input.roomId);
  view->tglAudience->SetIsOn(input.isAudience);
  // Both values are read at each press, so a player whose first attempt failed can correct the id
  // and submit again. The text goes on as typed, and an empty one is passed on too.
  view->btnSubmit->onClick.Add(this, [this] {
    ::Home::JoinCustomRoom::Req request;
    request.set_roomid(view->iptRoomId->GetText());
    request.set_audience(view->tglAudience->IsOn());
    handler.OnSubmit(request);
  });
  view->btnCancel->onClick.Add(this, &CustomRoomIdInputPresenter::OnPressBackKey);
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
}

}  // namespace Qel
