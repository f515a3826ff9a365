/*
 * Shows one slot by its vaultId: 0 hides both the countdown and the openable sign, and any other
 * id shows one of the two. Setup and SetupAsLockedSlot store the state and pass through Show, and
 * FrameStep then compares timeOpen with the server's clock each frame.
 */
#include "home/vault/VaultIcon.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "home/vault/VaultUtility.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/net/ServerDateTime.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

const Registered<VaultIcon> registered;

}  // namespace

void VaultIcon::Fields(FieldVisitor& f) {
  f("button", button);
  f("imageVault", picture.image);
  f("rootLocked", rootLocked);
  f("rootTime", rootTime);
  f("rootOpenable", rootOpenable);
  f("textTime", textTime);
  f("imageGauge", imageGauge);
}

void VaultIcon::OnCreate() {
  button->onClick.Add(this, [this] {
    if (vaultId != 0) OnPressIcon(VaultDataCatalog::I()->GetById(vaultId), slot, timeOpen);
  });
}

void VaultIcon::Setup(int newVaultId, int index, int64_t openTime) {
  vaultId = newVaultId;
  slot = index;
  timeOpen = openTime;
  Show(/*isLocked=*/false);
}

void VaultIcon::SetupAsLockedSlot() {
  vaultId = 0;
  Show(/*isLocked=*/true);
}

void VaultIcon::Show(bool isLocked) {
  picture.Load(vaultId == 0 ? "" : VaultDataExt::ImageFilePath(VaultDataCatalog::I()->GetById(vaultId)));
  button->SetInteractable(vaultId != 0);
  rootLocked->SetActive(isLocked);
  // Brings countdown and openable sign up to date at once rather than a frame later; timeOpen must
  // be set by then.
  FrameStep();
}

void VaultIcon::FrameStep() {
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  const bool isOpenable = vaultId != 0 && now >= timeOpen;
  rootOpenable->SetActive(isOpenable);
  rootTime->SetActive(vaultId != 0 && !isOpenable);
  if (vaultId == 0 || isOpenable) return;
  textTime->SetText(VaultUtility::GetTimeLeftText(timeOpen, now));
  // The gauge weighs this against seconds, so cost counts as minutes here. A cost of 180 makes
  // 10800 seconds; with 2700 left the gauge stands at 0.75.
  const float whole = 60.0f * float(VaultDataCatalog::I()->GetById(vaultId).cost());
  // A cost of 0 would divide by zero, so the gauge is full then.
  imageGauge->SetFillAmount(whole > 0 ? 1 - float(timeOpen - now) / whole : 1);
}

}  // namespace Qel
