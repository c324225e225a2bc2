#include "base/files.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "base/platform.h"
#include "base/text.h"

#if defined(__EMSCRIPTEN__)
#include "base/browser.h"
#endif
#if defined(__unix__) || defined(__APPLE__)
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#endif

namespace qm {

namespace fs = std::filesystem;

namespace {

struct Folders {
  std::vector<std::string> roots;
  std::string user;
};
Folders& folders() {
  static Folders chosen;
  static const bool registered = (on_reset([] { folders() = {}; }), true);
  (void)registered;
  return chosen;
}

// The nearest folder above the program, or above the current one, that holds the game's data; then what the build made.
std::vector<std::string> usual_data_roots() {
  std::error_code failed;
  const fs::path program = fs::read_symlink("/proc/self/exe", failed).parent_path();
  for (fs::path start : {fs::current_path(failed), program}) {
    for (; !start.empty(); start = start.parent_path()) {
      if (file_exists((start / "data" / "cards.json").string()))
        return {start.string(), (start / "build" / "assets-root").string()};
      if (start == start.root_path()) break;
    }
  }
  return {"."};
}

std::string usual_user_folder() {
#if defined(_WIN32)
  return environment("APPDATA", ".") + "/quillmark";
#elif defined(__APPLE__)
  return environment("HOME", ".") + "/Library/Application Support/quillmark";
#elif defined(__EMSCRIPTEN__)
  return "/user";
#else
  const std::string data = environment("XDG_DATA_HOME");
  return (data.empty() ? environment("HOME", ".") + "/.local/share" : data) + "/quillmark";
#endif
}

// A browser forgets the program's files, so the page stores those of the user folder. False: the storage is full.
bool keep([[maybe_unused]] const std::string& path) {
#if defined(__EMSCRIPTEN__)
  return !starts_with(path, user_path() + "/") || qm_saved_keep(path.c_str()) != 0;
#else
  return true;
#endif
}

std::string under(const std::string& folder, std::string_view relative) {
  return relative.empty() ? folder : (folder == "/" ? "" : folder) + "/" + std::string(relative);
}

std::vector<std::string> list(const std::string& folder, bool folders_wanted) {
  std::vector<std::string> names;
  std::error_code failed;
  for (fs::directory_iterator at(folder, failed), end; !failed && at != end; at.increment(failed)) {
    std::error_code unknown;
    if (at->is_directory(unknown) == folders_wanted) names.push_back(at->path().filename().string());
  }
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace

// Folders

const std::vector<std::string>& data_roots() {
  auto& roots = folders().roots;
  if (roots.empty()) roots = usual_data_roots();
  return roots;
}

void set_data_roots(std::vector<std::string> roots) { folders().roots = std::move(roots); }

std::string data_path(std::string_view relative) {
  for (const std::string& root : data_roots()) {
    std::string path = under(root, relative);
    if (file_stamp(path).length >= 0 || folder_exists(path)) return path;
  }
  return under(data_roots().front(), relative);
}

std::string user_path(std::string_view relative) {
  const std::string& chosen = folders().user;
  if (!chosen.empty()) return under(chosen, relative);
  std::string folder = option("--user-dir");
  if (folder.empty()) folder = environment("QUILLMARK_USER_DIR");
  return under(folder.empty() ? usual_user_folder() : folder, relative);
}

void set_user_folder(std::string path) { folders().user = std::move(path); }

bool has_part([[maybe_unused]] std::string_view part) {
#if defined(__EMSCRIPTEN__)
  return qm_page_part(std::string(part).c_str()) != 0;
#else
  return true;
#endif
}

void fetch_parts([[maybe_unused]] std::string_view up_to) {
#if defined(__EMSCRIPTEN__)
  qm_page_fetch_parts(std::string(up_to).c_str());
#endif
}

// Whole files

bool file_exists(const std::string& path) { return file_stamp(path).length >= 0; }

bool folder_exists(const std::string& path) {
  std::error_code failed;
  return fs::is_directory(path, failed);
}

bool read_file(const std::string& path, std::string& out) {
  out.clear();
  if (folder_exists(path)) return false;
  std::FILE* file = std::fopen(path.c_str(), "rb");
  if (!file) return false;
  if (std::fseek(file, 0, SEEK_END) == 0) {
    const long size = std::ftell(file);
    if (size > 0) out.resize(static_cast<size_t>(size));
    std::rewind(file);
  }
  const size_t got = std::fread(out.data(), 1, out.size(), file);
  out.resize(got);
  char more[4096];  // for files without a known length, such as pipes
  for (size_t count; (count = std::fread(more, 1, sizeof more, file)) > 0;) out.append(more, count);
  const bool fine = !std::ferror(file);
  std::fclose(file);
  return fine;
}

std::string read_file(const std::string& path) {
  std::string content;
  if (!read_file(path, content)) content.clear();
  return content;  // not copied: it may be a large picture
}

std::string read_start(const std::string& path, size_t most_bytes) {
  std::string content;
  std::FILE* file = std::fopen(path.c_str(), "rb");
  if (!file) return content;
  content.resize(most_bytes);
  content.resize(std::fread(content.data(), 1, most_bytes, file));
  std::fclose(file);
  return content;
}

namespace {

// Sets the permissions on creation: anyone who opened the file before a later change could read on.
std::FILE* create_file(const std::string& path, bool owner_only) {
#if defined(__unix__) || defined(__APPLE__)
  if (owner_only) {
    delete_file(path);
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    return file < 0 ? nullptr : fdopen(file, "wb");
  }
#endif
  return std::fopen(path.c_str(), "wb");
}

bool write_whole(const std::string& path, std::string_view content, bool owner_only) {
  const std::string folder = parent_folder(path);
  if (!folder.empty() && !make_folders(folder)) return false;
#if defined(__unix__) || defined(__APPLE__)
  const std::string temporary = path + "." + std::to_string(getpid()) + ".tmp";  // two programs may share a folder
#else
  const std::string temporary = path + ".tmp";
#endif
  std::FILE* file = create_file(temporary, owner_only);
  if (!file) return false;
  bool written = std::fwrite(content.data(), 1, content.size(), file) == content.size();
#if defined(__unix__) || defined(__APPLE__)
  // The old file goes only when the new content is on the disk: a power cut leaves one or the other.
  if (written && file_exists(path)) written = std::fflush(file) == 0 && fsync(fileno(file)) == 0;
#endif
  const bool closed = std::fclose(file) == 0;
  if (written && closed && rename_file(temporary, path)) return true;
  delete_file(temporary);
  return false;
}

}  // namespace

bool write_file(const std::string& path, std::string_view content) { return write_whole(path, content, false); }
bool write_private_file(const std::string& path, std::string_view content) { return write_whole(path, content, true); }

// Names and facts

FileStamp file_stamp(const std::string& path) {
#if defined(__unix__) || defined(__APPLE__)
  struct stat facts;
  if (::stat(path.c_str(), &facts) != 0 || S_ISDIR(facts.st_mode)) return {};
#if defined(__APPLE__)
  const timespec& time = facts.st_mtimespec;
#else
  const timespec& time = facts.st_mtim;
#endif
  FileStamp stamp{int64_t{time.tv_sec} * 1'000'000'000 + time.tv_nsec, int64_t{facts.st_size}};
  stamp.number = facts.st_ino;
#else
  std::error_code failed;
  const auto size = fs::file_size(path, failed);
  if (failed) return {};
  const auto written = fs::last_write_time(path, failed);
  FileStamp stamp{std::chrono::duration_cast<std::chrono::nanoseconds>(written.time_since_epoch()).count(),
                  static_cast<int64_t>(size)};
#endif
  const int64_t now =
      std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
  stamp.fresh = std::abs(now - stamp.modified) < 50'000'000;
  return stamp;
}

int64_t modified_seconds(const std::string& path) { return file_stamp(path).modified / 1'000'000'000; }

std::vector<std::string> list_files(const std::string& folder) { return list(folder, false); }
std::vector<std::string> list_folders(const std::string& folder) { return list(folder, true); }

bool make_folders(const std::string& path) {
  std::error_code failed;
  fs::create_directories(path, failed);
  return folder_exists(path);
}

bool rename_file(const std::string& from, const std::string& to) {
  std::error_code failed;
  fs::rename(from, to, failed);
  return !failed && keep(from) && keep(to);
}

bool copy_file(const std::string& from, const std::string& to) {
  std::error_code failed;
  const fs::perms readers = fs::status(from, failed).permissions() & (fs::perms::group_read | fs::perms::others_read);
  std::string content;
  return read_file(from, content) && write_whole(to, content, readers == fs::perms::none);
}

std::string name_for_broken(const std::string& path) {
  std::string name = path + ".broken";
  for (int number = 2; file_exists(name) || folder_exists(name); ++number)
    name = path + ".broken-" + std::to_string(number);
  return name;
}

bool delete_file(const std::string& path) {
  std::error_code failed;
  return !folder_exists(path) && fs::remove(path, failed) && keep(path);
}

bool delete_folder(const std::string& path) {
  std::error_code failed;
  return folder_exists(path) && fs::remove_all(path, failed) > 0 && !failed && keep(path);
}

std::string parent_folder(const std::string& path) { return fs::path(path).parent_path().string(); }

std::string extension(std::string_view path) {
  const std::string ending = fs::path(path).extension().string();
  return ending.empty() ? "" : lower(std::string_view(ending).substr(1));
}

}  // namespace qm
