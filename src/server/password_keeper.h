// Makes and checks the stored form of passwords. That takes 90 ms and 64 MB on purpose, so it runs in the program's
// only other thread, one after the other: no match waits for it. Answers come in the main thread, inside `tell`.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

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

  // Who is `known` comes before all who are not.
  void store(std::string password, std::function<void(std::string stored)> done, bool known = false);
  // Without a stored form the answer is no, after the same time.
  void check(std::string password, std::string stored, std::function<void(bool right)> done, bool known = false);
  void tell();
  bool is_idle() const { return _waiting == 0; }
  bool is_full(bool known = false) const { return _waiting >= MOST_WAITING + (known ? KEPT_PLACES : 0); }

 private:
  struct Job {
    std::string password, stored;
    bool checks = false, right = false;
    std::function<void(const Job&)> done;
  };
  void _add(Job job, bool known);
  void _work();
  void _do(Job& job) const;
  std::string _stored_form(const std::string& password) const;

  const size_t _memory;
  size_t _waiting = 0;  // of the main thread
  std::mutex _lock;     // for the rest
  std::condition_variable _news;
  std::deque<Job> _known_jobs, _jobs, _done;
  bool _ends = false;
  std::thread _thread;
};

}  // namespace qm
