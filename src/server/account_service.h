// The account service: who players are, what they made, and what they own. It answers pages behind the match server's
// door and keeps everything in one file. platform/qk_auth_client.h lists the requests that sign in and change an
// account.
//
//   GET, PATCH /game/me              {username, cardBack, avatar}
//   GET, PUT   /player/data/KIND     {value, version}, the version 0 before anything is stored; PUT gives the new one,
//                                    409 when the stored one is another
//   ...        /game/...             what members own and earn: game_service.h
//   POST       /game/telemetry       from anybody
//   GET        /internal/loadout/ACCOUNT, POST /internal/match-result    the match server's, with the shared secret
//
// A request is answered at once, or after its password was checked. A refusal is a 4xx status with {code, message}.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "server/account_store.h"
#include "server/accounts.h"
#include "server/allowance.h"
#include "server/http_pages.h"
#include "server/password_keeper.h"

namespace qm {

class AccountService : public HttpPages, public Accounts {
 public:
  static constexpr int ACCESS_SECONDS = 15 * 60;  // then the game asks for a new access token
  static constexpr size_t MOST_DEVICES = 5;       // signed in to one account
  static constexpr size_t MIN_PASSWORD = 8;
  static constexpr size_t MOST_WRONG_PASSWORDS = 10;  // by each device an account knows, by all others together, within
  static constexpr double WRONG_SECONDS = 15 * 60;
  static constexpr double PAGE_SECONDS = 10 * 60;  // for signing in on a provider's page
  static constexpr int LADDER_ROWS = 50;
  static constexpr double REMOVAL_SECONDS = 10;  // between two removals of outdated data

  struct Options {
    std::string secret;       // of the match server
    bool dev_logins = false;  // our own sign-in page, and any Steam ticket is accepted
    size_t password_memory = PasswordKeeper::MEMORY;
    bool pays_short_matches = false;  // for tests with programs, whose matches take less than a minute
    bool has_site = false;            // the game is a page of the same address
  };
  explicit AccountService(Options options, GameService rules = GameService());
  std::string open(const std::string& file) { return _store.open(file); }  // the problem, or nothing

  void take(const PageRequest& request, const HttpPages::Answer& answer) override;
  bool commit() override;
  std::vector<std::string> logins() const override;
  Accounts::Answer find(const std::string& token, Account& account) override;
  bool checks_passwords() const { return !_passwords.is_idle(); }

 private:
  using Reply = std::function<void(const GameAnswer& answer)>;
  struct Call {
    std::string method, path, query, host, from;
    Json body;
    Device caller;  // without an account: nobody is signed in
    Reply reply;
    std::function<void(std::string json)> reply_text;
    bool is(std::string_view method_and_path) const { return method + " " + path == method_and_path; }
  };

  // account_service.cpp: the player's things
  void _answer(const Call& call);
  GameAnswer _me(const Call& call);
  std::string _stored_data(const std::string& account, const std::string& kind);
  GameAnswer _put_data(const Call& call, const std::string& kind);
  GameAnswer _play(const Call& call);
  GameAnswer _keep_tutorial_win(const Call& call);
  GameAnswer _take_telemetry(const Call& call);
  GameAnswer _answer_match_server(const Call& call);
  GameAnswer _record_match(const MatchReport& match);

  // account_service_sessions.cpp: signing in and out
  void _answer_sign_in(const Call& call);
  void _log_in(const Call& call);
  GameAnswer _steam(const Call& call);
  GameAnswer _refresh(const Json& body);
  GameAnswer _log_out(const Json& body);
  GameAnswer _check_device(const Call& call);  // whether it may sign in
  GameAnswer _open_session(const std::string& account, const Call& call, const std::string& replace = "");
  std::string _new_access(const std::string& installation);
  void _check_password(const std::string& whose, const std::string& stored, const Call& call, std::string_view field,
                       std::function<GameAnswer()> then);
  static PasswordKeeper::Asker _asker(const Call& call, bool known);
  bool _may_try(const std::string& whose);
  bool _may_store(const Call& call, size_t bytes);

  // account_service_logins.cpp: the account and its sign-in methods
  void _answer_account(const Call& call);
  GameAnswer _describe(const std::string& account);
  void _add_password(const Call& call, const std::string& account);  // of a new account, when none is named
  std::string _login_problem(const Json& wanted, const std::string& account);
  void _confirm(const Call& call, std::function<GameAnswer()> then);  // with the password, if the account has one
  GameAnswer _rename(const Call& call);
  GameAnswer _remove_login(const Call& call, const std::string& id);
  std::string _account_with(const Login& login);  // a new one when nobody has it yet
  void _make_member(const std::string& account, bool name_chosen);
  static constexpr std::string_view TUTORIAL = "tutorial";  // what a guest has won, among the account's data

  // account_service_pages.cpp: signing in on a provider's page
  struct Visit {
    std::string account;  // that gets the login; empty: the player signs in
    std::string name;     // of the player there; empty: not signed in yet
    double until = 0;
  };
  GameAnswer _answer_oauth(const Call& call);
  GameAnswer _finish_visit(const Call& call, std::map<std::string, Visit>::iterator visit);
  PageReply _page(const PageRequest& request);
  std::map<std::string, Visit>::iterator _visit(const std::string& state);

  const Options _options;
  const GameService _rules;
  AccountStore _store;
  std::map<std::string, std::vector<double>> _wrong;  // times of wrong passwords, and of checks under way
  std::map<std::string, Visit> _visits;               // by state
  PasswordKeeper _passwords;
  Allowance _allowance;  // of the disk
  double _next_removal = 0;
};

}  // namespace qm
