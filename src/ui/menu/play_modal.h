// How to play: campaign, computer, online, two on one device, and all others, with the options of the next match. It
// starts nothing itself. Each choice hides it at once and is sent as a signal; whoever owns it answers (match_starts.h
// does for the matches of this device). The tavern's list of modes sends the same signals.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "ui/toolkit/modal.h"

namespace qm {

class AISetup;
class BoardModal;

class PlayModal : public Modal {
 public:
  enum class Page { main, ai, online };
  PlayModal();
  void open();  // with its first page, and what is chosen now
  Page page() const { return _page; }

  // What the player wants. `closed` says only that the dialog was left without a choice.
  Signal<> conquest_requested, ai_started, local_started, ranked_requested, daily_requested, expedition_requested;
  Signal<std::string, std::string> online_requested;  // a mode of `Protocol`, and the code of a room or nothing
};

}  // namespace qm
