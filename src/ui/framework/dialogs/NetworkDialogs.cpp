#include "online/net/HomeRequest.h"
#include "shell/GameManager.h"
#include "ui/framework/dialogs/NetworkDialog.h"
#include "ui/framework/dialogs/UpdateDialog.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {

// Shows the dialogs that the home connection asks for. It is on the UIManager's object, so a battle server has none.
class NetworkDialogs final : public Component, public INetworkDialogs {
 public:
  Task<bool> RunNetworkDialog(NetworkDialogContent content) override {
    const auto answer = co_await UIManagerExtension::Show<NetworkDialogPresenter>(
        UI::Canvas::System, HomeUI::NETWORK_DIALOG, this, std::move(content));
    co_return answer.result;
  }

  Task<> RunUpdateDialog() override {
    co_await UIManagerExtension::Show<UpdateDialogPresenter>(UI::Canvas::System, HomeUI::UPDATE_DIALOG, this);
  }

  void SetNetworkLoading(bool shown) override {
    UILoading* loading = Reach(UIManager::I(), &UIManager::uiLoading);
    if (loading) shown ? loading->OpenNetworkLoading() : loading->CloseNetworkLoading();
  }

 private:
  void OnCreate() override {
    if (!GameManager::IsServer()) HomeRequest::I()->dialogs = this;
  }
};

const Registered<NetworkDialogs> registered;

}  // namespace Qel
