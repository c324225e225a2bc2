// Makes and checks the stored form of passwords. That takes 90 ms and 64 MB on purpose, so it runs in the program's
// only other thread, one after the other: no match waits for it. Answers come in the main thread, inside `tell`.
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
  static constexpr size_t MOST_WAITING = 150;      // whoever came later would wait longer than the game does
  static constexpr size_t KEPT_PLACES = 50;        // beside those, for the known
  static constexpr size_t MEMORY = 64 << 20;       // that whoever guesses needs as well, for each guess
  static constexpr size_t LEAST_MEMORY = 8 << 10;  // for tests, whose passwords are no secret

  explicit PasswordKeeper(size_t memory = MEMORY);
  ~PasswordKeeper();
  PasswordKeeper(const PasswordKeeper&) = delete;

  // The known come before the others, who have every fourth turn all the same. Of both, each network has one password
  // looked at in each round.
  struct Asker {
    std::string network;
    bool known;
    auto operator<=>(const Asker&) const = default;
  };
  void store(std::string password, std::function<void(std::string stored)> done, const Asker& asker = {});
  // Without a stored form the answer is no, after the same time.
  void check(std::string password, std::string stored, std::function<void(bool right)> done, const Asker& asker = {});
  void tell();
  bool is_idle() const { return _waiting == 0; }
  bool is_full(const Asker& asker = {}) const;  // sooner for a network with jobs of its own: they count three times

 private:
  struct Job {
    std::string password, stored;
    bool checks = false, right = false;
    std::function<void(const Job&)> done;
    Asker asker = {};
    size_t round = 0;  // that it waits for
  };
  struct Line {
    Job take();
    std::deque<Job> jobs;
    size_t round = 0;  // that goes on
  };
  void _add(Job job, const Asker& asker);
  void _work();
  void _do(Job& job) const;
  std::string _stored_form(const std::string& password) const;

  const size_t _memory;
  size_t _waiting = 0;                // of the main thread
  std::map<Asker, size_t> _of_asker;  // of the main thread, too: how many of those are whose
  std::mutex _lock;                   // for the rest
  std::condition_variable _news;
  Line _known, _others;
  std::deque<Job> _done;
  bool _ends = false;
  std::thread _thread;
};

}  // namespace qm
