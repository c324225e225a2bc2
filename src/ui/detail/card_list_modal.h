// A dialog that shows items of the collection as cards: what a challenge gives, what was just unlocked. It frees itself
// when it closes.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/toolkit/modal.h"

namespace qm {

class CardListModal : public Modal {
 public:
  static constexpr std::string_view CLOSE_NAME = "CloseCardList", GRID_NAME = "CardListGrid";

  // `note` may be empty. `on_closed` is called when the player has closed it, not when it is freed from outside.
  static CardListModal& open(Control& host, const std::string& title, const std::string& note,
                             const std::vector<std::string>& items, std::function<void()> on_closed = nullptr);
  static Control* host_of(Node& node);  // the topmost control around `node`: the list should cover it

  CardListModal(const std::string& title, const std::string& note, const std::vector<std::string>& items);
  void resized() override;

 protected:
  Control* first_focus() override { return _close; }

 private:
  Scroll* _scroll;
  Button* _close;
};

}  // namespace qm
