#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/controls/CheckBox.h"
#include "platform/controls/TextInput.h"
#include "screens/friends/LoginOffer.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class LoaderClip;

// Lets the player choose friends of his social network. Each picker lists those who have not had their turn.
class MenuFriendsSB : public UIContainerSB {
 public:
  using Ids = std::vector<std::string>;
  // What the chosen friends get. The network takes 49 at once; `next` sends to the others once these are
  // reached.
  struct Purpose {
    const char *document, *title;
    Ids (*friends)(bool all);  // or only those who play
    void (*send)(const Ids& receivers, std::function<void()> next);
  };

 protected:
  MenuFriendsSB(const Purpose& purpose, std::function<void()> whenSent);

 private:
  struct Row {
    std::string uid;
    std::shared_ptr<CheckBox> check;
  };

  void initialize() override;
  void load();
  void onFriendsLoaded();
  void onFriendsLoadFailed();
  void showPreloader();
  void hidePreloader();
  void setEnabled(bool enabled);  // all that one can do with a list
  void activateTab(std::string_view tab);
  void onTab(std::string_view tab);
  void updateList();
  void selectAll();
  void onSelected();
  void send();

  const Purpose& _purpose;
  const std::function<void()> _whenSent;
  std::shared_ptr<TextInput> _search;
  std::shared_ptr<CheckBox> _checkAll;
  std::vector<Row> _rows;
  std::string_view _activeTab;
  std::shared_ptr<LoaderClip> _loader;  // while the friends are awaited
  std::uint64_t _loaderTimeout = 0;
  bool _isLoadComplete = false;
};

// `whenSent` is called once the first friends are reached, which may be after the picker has closed.
struct MenuSendLivesSB : MenuFriendsSB {
  explicit MenuSendLivesSB(std::function<void()> whenSent = {});
};
struct MenuAskLivesSB : MenuFriendsSB {
  explicit MenuAskLivesSB(std::function<void()> whenSent = {});
};
struct MenuInviteFriendsSB : MenuFriendsSB {
  explicit MenuInviteFriendsSB(std::function<void()> whenSent = {});
};

}  // namespace ravelo
