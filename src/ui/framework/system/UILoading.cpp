/*
 * Combines three separate reasons for loading into what is visible: a gauge, an input block and a
 * spinner. Change stores a reason, and ShowParts works out the visible parts from the flags and
 * the remaining delay, so code that alters either has to call it afterwards. Progress takes its
 * own path to SetProgress, where a running download goes before the count of loaded tables.
 */
#include "ui/framework/system/UILoading.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {

const Registered<UILoading> registered;

void UILoading::Fields(FieldVisitor& f) {
  f("rootLoading", rootLoading);
  f("imageLoadProgress", imageLoadProgress);
  f("rootUnknownProgress", rootUnknownProgress);
  f("textLoadProgress", textLoadProgress);
  f("textDownloadProgress", textDownloadProgress);
  f("imageBlock", imageBlock);
  f("rootSpinner", rootSpinner);
}

void UILoading::OnCreate() {
  MasterDataHelper::I()->indicator = this;
  ShowParts();
}

void UILoading::FrameStep() {
  // The frame that brings the delay to 0 or below still reaches ShowParts, which is what makes the
  // gauge appear.
  if (delayLeft <= 0) return;
  delayLeft -= Time::Delta();
  ShowParts();
}

void UILoading::Open(float delayTime) {
  SetProgress(std::nullopt);
  // This clears isDownloading; otherwise an earlier download would keep table progress off the
  // gauge.
  SetBytes(0, 0);
  // Set before Change, whose ShowParts would otherwise judge by the old delay and could show the
  // gauge at once.
  delayLeft = delayTime;
  Change(isLoading, true);
}

void UILoading::Close() { Change(isLoading, false); }

void UILoading::SetProgress(std::optional<float> fraction) {
  imageLoadProgress->SetFillAmount(fraction.value_or(0));
  // The cast cuts and doesn't round: an amount of 0.996 reads 99%, so 100% appears only when the
  // gauge is full.
  const int percent = static_cast<int>(imageLoadProgress->FillAmount() * 100);
  textLoadProgress->SetText(fraction ? Format("{0}%", percent) : "");
  rootUnknownProgress->SetActive(!fraction);
}

void UILoading::SetBytes(int64_t currentBytes, int64_t totalBytes) {
  textDownloadProgress->SetText(totalBytes < 1 ? "" : Format("{0:#,0} / {1:#,0} Byte", currentBytes, totalBytes));
  isDownloading = totalBytes > 0;
  if (isDownloading) SetProgress(static_cast<float>(currentBytes) / static_cast<float>(totalBytes));
}

void UILoading::CloseMasterDataLoading() {
  if (!isDownloading) SetProgress(std::nullopt);
  Change(isMasterDataLoading, false);
}

void UILoading::ShowMasterDataProgress(size_t loaded, size_t total) {
  if (total > 0 && !isDownloading) SetProgress(static_cast<float>(loaded) / static_cast<float>(total));
}

void UILoading::Change(bool& reason, bool on) {
  reason = on;
  // The label doesn't load its text as others do: that would be one more request to wait for.
  if (ParamTextCatalog::I()->IsLoaded(TextType::TextUICommon)) {
    rootSpinner->GetInChildren<Text>(Inactive::Include)->SetText(TextOf(TextUICommon::NETWORK_CONNECTING));
  }
  ShowParts();
}

void UILoading::ShowParts() const {
  // With a request open and 0.5 seconds of delay left, the block and the spinner show. When the
  // delay has run out, the gauge replaces the spinner and the block stays.
  const bool showsGauge = isLoading && delayLeft <= 0;
  rootLoading->SetActive(showsGauge);
  imageBlock->SetActive(BlocksInput());
  rootSpinner->SetActive(BlocksInput() && !showsGauge);
}

}  // namespace Qel
