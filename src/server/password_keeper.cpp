#include "server/password_keeper.h"

#include <sodium.h>
#include <sys/resource.h>

#include <utility>

namespace qm {

PasswordKeeper::PasswordKeeper(size_t memory) : _memory(memory) {
  if (sodium_init() < 0) std::abort();  // without a source of chance no secret is one
  _thread = std::thread([this] { _work(); });
}

PasswordKeeper::~PasswordKeeper() {
  {
    const std::lock_guard guard(_lock);
    _ends = true;
  }
  _news.notify_one();
  _thread.join();
}

void PasswordKeeper::store(std::string password, std::function<void(std::string)> done, bool known) {
  _add({std::move(password), "", false, false, [done = std::move(done)](const Job& job) { done(job.stored); }}, known);
}

void PasswordKeeper::check(std::string password, std::string stored, std::function<void(bool)> done, bool known) {
  _add({std::move(password), std::move(stored), true, false,
        [done = std::move(done)](const Job& job) { done(job.right); }},
       known);
}

void PasswordKeeper::_add(Job job, bool known) {
  ++_waiting;
  {
    const std::lock_guard guard(_lock);
    (known ? _known_jobs : _jobs).push_back(std::move(job));
  }
  _news.notify_one();
}

void PasswordKeeper::tell() {
  if (_waiting == 0) return;
  std::deque<Job> done;
  {
    const std::lock_guard guard(_lock);
    done.swap(_done);
  }
  _waiting -= done.size();
  for (const Job& job : done) job.done(job);
}

// The other thread

void PasswordKeeper::_work() {
  // On a busy machine matches come first: working at their rank would make answers to them late twice as often.
  constexpr int RANK = 10;
  setpriority(PRIO_PROCESS, 0, RANK);  // of this thread alone
  for (std::unique_lock guard(_lock);;) {
    _news.wait(guard, [this] { return _ends || !_jobs.empty() || !_known_jobs.empty(); });
    if (_ends) return;
    std::deque<Job>& next = _known_jobs.empty() ? _jobs : _known_jobs;
    Job job = std::move(next.front());
    next.pop_front();
    guard.unlock();
    _do(job);
    guard.lock();
    _done.push_back(std::move(job));
  }
}

void PasswordKeeper::_do(Job& job) const {
  if (!job.checks)
    job.stored = _stored_form(job.password);
  else if (job.stored.empty())
    _stored_form(job.password);
  else
    job.right = crypto_pwhash_str_verify(job.stored.c_str(), job.password.data(), job.password.size()) == 0;
  sodium_memzero(job.password.data(), job.password.size());
}

std::string PasswordKeeper::_stored_form(const std::string& password) const {
  char stored[crypto_pwhash_STRBYTES];
  const bool made =
      crypto_pwhash_str(stored, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE, _memory) == 0;
  return made ? stored : "";  // not enough memory
}

}  // namespace qm
