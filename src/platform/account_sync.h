// Keeps what the player makes on this device - decks, card looks, the board, the collection items already seen - in
// step with the account. It runs after each load of the profile, and two seconds after each change that the player
// saves.
//
// Each kind is one value with a version on the server. The device remembers, for each account, the last value that both
// agreed on. What differs from it here was changed here, and only that is merged into a newer value of the server. An
// upload is written down first, so that after a lost answer it is sent again unchanged.
//
// A device belongs to the last account that claimed it. What another account left here is put away until it returns.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/json.h"
#include "base/task.h"

namespace qm {

class AccountSync {
 public:
  static constexpr std::string_view KEYS[] = {"decks", "looks", "board", "seen"};  // the kinds, in order
  static constexpr std::string_view FILE = "account_sync.json";                    // in the user data folder
  static constexpr std::string_view DATA_PATH = "/player/data/";  // on the server, followed by the kind
  static constexpr double DEBOUNCE = 2;                           // seconds

  static void start();                           // watches from now on what the player saves
  static void stop();                            // drops what is under way; the next sync finds it again
  static void changed(const std::string& kind);  // syncs the kind a little later
  static void claim();                           // the device is this player's from now on

  // "unchanged", "uploaded", "downloaded", "merged", "failed" or "offline"
  static Task<std::string> sync(std::string kind);
  using Outcomes = std::map<std::string, std::string>;  // by kind
  static Task<Outcomes> sync_all();                     // empty when one is running already

  // Values of a kind
  static Json snapshot(std::string_view kind);                 // what this device holds
  static Json empty_of(std::string_view kind);                 // what an untouched device holds
  static Json held(std::string_view kind, const Json& value);  // what this device would hold after `apply`
  static void apply(std::string_view kind, const Json& value);
  static Json changes(std::string_view kind, const Json& here, const Json& base);  // null: none
  static Json merge(std::string_view kind, const Json& server, const Json& own);
};

}  // namespace qm
