#include "server/password_keeper.h"

#include <sodium.h>
#include <sys/resource.h>

#include <algorithm>

namespace qm {

PasswordKeeper::PasswordKeeper(size_t memory) : _memory(memory) {
  if (sodium_init() < 0) std::abort();  // without a source of random numbers no secret is safe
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

void PasswordKeeper::store(std::string password, std::function<void(std::string)> done, const Asker& asker) {
  _add({std::move(password), "", false, false, [done = std::move(done)](const Job& job) { done(job.stored); }}, asker);
}

void PasswordKeeper::check(std::string password, std::string stored, std::function<void(bool)> done,
                           const Asker& asker) {
  _add({std::move(password), std::move(stored), true, false,
        [done = std::move(done)](const Job& job) { done(job.right); }},
       asker);
}

bool PasswordKeeper::is_full(const Asker& asker) const {
  const auto found = _of_asker.find(asker);
  const size_t own = found == _of_asker.end() ? 0 : found->second;
  return _waiting + 2 * own >= MOST_WAITING + (asker.known ? KEPT_PLACES : 0);
}

void PasswordKeeper::_add(Job job, const Asker& asker) {
  ++_waiting;
  const size_t before = _of_asker[asker]++;
  job.asker = asker;
  {
    const std::lock_guard guard(_lock);
    Line& line = asker.known ? _known : _others;
    job.round = line.round + 1 + before;
    line.jobs.push_back(std::move(job));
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
  for (const Job& job : done)
    if (--_of_asker[job.asker] == 0) _of_asker.erase(job.asker);
  for (const Job& job : done) job.done(job);
}

// The other thread

PasswordKeeper::Job PasswordKeeper::Line::take() {
  const auto next =
      std::min_element(jobs.begin(), jobs.end(), [](const Job& a, const Job& b) { return a.round < b.round; });
  Job job = std::move(*next);
  jobs.erase(next);
  round = job.round;
  return job;
}

void PasswordKeeper::_work() {
  // On a busy machine matches come first: at equal priority their answers would be late twice as often.
  constexpr int RANK = 10;
  setpriority(PRIO_PROCESS, 0, RANK);  // of this thread alone
  constexpr size_t TURNS = 4;  // the last one is for the others, so that no crowd of known devices shuts them out
  size_t turn = 0;
  for (std::unique_lock guard(_lock);;) {
    _news.wait(guard, [this] { return _ends || !_known.jobs.empty() || !_others.jobs.empty(); });
    if (_ends) return;
    const bool known = _others.jobs.empty() || (!_known.jobs.empty() && ++turn % TURNS != 0);
    Job job = (known ? _known : _others).take();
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
