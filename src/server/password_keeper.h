// Makes and checks the stored form of passwords. That takes 90 ms and 64 MB on purpose, so it runs in the program's
// only other thread, one job at a time, and no match waits for it. Answers come in the main thread, inside `tell`.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

namespace qm {

class PasswordKeeper {
 public:
  static constexpr size_t MOST_WAITING = 150;      // anybody after them would wait longer than the game does
  static constexpr size_t KEPT_PLACES = 50;        // more places, for known devices
  static constexpr size_t MEMORY = 64 << 20;       // for each guess of an attacker, too
  static constexpr size_t LEAST_MEMORY = 8 << 10;  // for tests, whose passwords are no secret

  explicit PasswordKeeper(size_t memory = MEMORY);
  ~PasswordKeeper();
  PasswordKeeper(const PasswordKeeper&) = delete;

  // Known devices come first, but every fourth turn is for the others. In both lines, each network has one password
  // checked in each round.
  struct Asker {
    std::string network;
    bool known;
    auto operator<=>(const Asker&) const = default;
  };
  void store(std::string password, std::function<void(std::string stored)> done, const Asker& asker = {});
  // Without a stored form the answer is false, after the same time.
  void check(std::string password, std::string stored, std::function<void(bool right)> done, const Asker& asker = {});
  void tell();
  bool is_idle() const { return _waiting == 0; }
  bool is_full(const Asker& asker = {}) const;  // sooner for a network with jobs of its own, which count three times

 private:
  struct Job {
    std::string password, stored;
    bool checks = false, right = false;
    std::function<void(const Job&)> done;
    Asker asker = {};
    size_t round = 0;  // in which its turn comes
  };
  struct Line {
    Job take();
    std::deque<Job> jobs;
    size_t round = 0;  // the present one
  };
  void _add(Job job, const Asker& asker);
  void _work();
  void _do(Job& job) const;
  std::string _stored_form(const std::string& password) const;

  const size_t _memory;
  size_t _waiting = 0;                // main thread only: jobs that are not answered yet
  std::map<Asker, size_t> _of_asker;  // main thread only: the same by asker
  std::mutex _lock;                   // for all members below
  std::condition_variable _news;
  Line _known, _others;
  std::deque<Job> _done;
  bool _ends = false;
  std::thread _thread;
};

}  // namespace qm
