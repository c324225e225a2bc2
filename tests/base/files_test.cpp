/*
 * Checks how the process picks its user folder and data roots, how files are listed, copied,
 * renamed and deleted, and how settings survive being saved and loaded. The tests work on real
 * files below user_path, where the fixture's helpers and the code under test meet. Settings go
 * either through a ConfigFile object or through write_setting and read_setting, and the file's
 * bytes are compared where its exact form matters. The case with a limit on file size is built on
 * Unix alone.
 */
#include "base/config_file.h"

#include <chrono>
#include <filesystem>

#include "support/fixture.h"

#if defined(__unix__)
#include <sys/resource.h>

#include <csignal>
#endif

namespace qm {
namespace {

class FilesTest : public Fixture {};
using Names = std::vector<std::string>;

// The sources are set from the weakest to the strongest and stay in place, so each new one has to
// outrank those before it: XDG_DATA_HOME, QUILLMARK_USER_DIR, --user-dir, then set_user_folder.
TEST_F(FilesTest, TheUserFolderIsChosenPerProcess) {
  set_user_folder("");
  set_environment("XDG_DATA_HOME", "/data");
  set_environment("QUILLMARK_USER_DIR", std::nullopt);
  EXPECT_EQ(user_path("a.json"), "/data/quillmark/a.json");
  set_environment("QUILLMARK_USER_DIR", "/second");
  EXPECT_EQ(user_path("a.json"), "/second/a.json");
  set_arguments({"--user-dir", "/third"});
  EXPECT_EQ(user_path(), "/third");
  set_user_folder("/fourth");
  EXPECT_EQ(user_path("a.json"), "/fourth/a.json");
}

TEST_F(FilesTest, DataIsFoundInTheFirstRootThatHoldsIt) {
  write_user_file("one/both.txt", "1");
  write_user_file("two/both.txt", "2");
  write_user_file("two/sound/click.ogg", "2");
  set_data_roots({user_path("one"), user_path("two")});
  EXPECT_EQ(read_file(data_path("both.txt")), "1");
  EXPECT_EQ(data_path("sound"), user_path("two/sound"));
  // A name that no root holds resolves into the first root, so the caller gets a usable path and
  // not an empty one.
  EXPECT_EQ(data_path("none"), user_path("one/none"));
  // With no roots given, the lookup goes back to a default place, where data/cards.json has to be
  // found.
  set_data_roots({});
  EXPECT_TRUE(file_exists(data_path("data/cards.json")));
}

TEST_F(FilesTest, ListsMovesAndDeletes) {
  write_user_file("b.txt", "b");
  // The length is given because a plain literal would end at the zero byte and leave "a". The copy
  // below must carry all three bytes.
  write_user_file("a.txt", std::string("a\0b", 3));
  write_user_file("in/c.txt", "");
  // Sorted by name, though b.txt was written first; folders and the files in them are left out.
  EXPECT_EQ(list_files(user_path()), Names({"a.txt", "b.txt"}));
  EXPECT_EQ(list_folders(user_path()), Names({"in"}));
  EXPECT_TRUE(copy_file(user_path("a.txt"), user_path("in/d.TXT")));
  EXPECT_EQ(read_user_file("in/d.TXT"), std::string("a\0b", 3));
  EXPECT_EQ(extension(user_path("in/d.TXT")), "txt");
  // The target exists already and is replaced: a.txt holds "b" from here on.
  EXPECT_TRUE(rename_file(user_path("b.txt"), user_path("a.txt")));
  EXPECT_EQ(read_user_file("a.txt"), "b");
  EXPECT_TRUE(delete_file(user_path("a.txt")));
  // Deleting fails for a file that is gone, and delete_file does not take a folder.
  EXPECT_FALSE(delete_file(user_path("a.txt")) || delete_file(user_path("in")));
  // The folder still holds c.txt and d.TXT, so they must go along with it.
  EXPECT_TRUE(delete_folder(user_path("in")));
  EXPECT_TRUE(list_files(user_path()).empty() && list_folders(user_path()).empty());
}

#if defined(__unix__)
// A write past RLIMIT_FSIZE raises SIGXFSZ, which ends the process by default. With the signal
// ignored the write itself fails, and write_setting can report that.
TEST_F(FilesTest, AWriteThatIsCutOffLeavesTheOldFileWhole) {
  write_setting(user_path("settings.cfg"), "game", "board", "classic");
  const std::string before = read_user_file("settings.cfg");
  // The disk is full after 100 bytes.
  const auto old_handler = std::signal(SIGXFSZ, SIG_IGN);
  rlimit old_limit;
  getrlimit(RLIMIT_FSIZE, &old_limit);
  // Just the soft limit sinks. The hard limit keeps its value, as an ordinary process could not
  // raise it again.
  const rlimit small = {100, old_limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  const bool written = write_setting(user_path("settings.cfg"), "card_look", "looks", std::string(100'000, 'x'));
  // Limit and handler belong to the whole process, so they go back before the first expectation is
  // checked.
  setrlimit(RLIMIT_FSIZE, &old_limit);
  std::signal(SIGXFSZ, old_handler);
  EXPECT_FALSE(written);
  EXPECT_EQ(read_user_file("settings.cfg"), before);
  // No half-written second file may stay behind either.
  EXPECT_EQ(list_files(user_path()), Names({"settings.cfg"}));
}
#endif

class ConfigFileTest : public Fixture {
 protected:
  std::string path = user_path("some.cfg");
};

TEST_F(ConfigFileTest, ValuesComeBackWithTheirKinds) {
  // Values and names are paired by index, seven of each. The first text holds a quote, a line
  // break and something that looks like a section; 3 and 3.0 must come back as different kinds.
  const Json values[] = {"a = \"b\"\n[c]", 3, 3.0, -0.5, true, nullptr, Json::parse(R"({"z":1,"a":[2.0,{}]})")};
  const std::string names[] = {"plain", "Card = Name", "[odd]", "ñ", "", "\"", "a.b-c_1"};
  ConfigFile file;
  // Each name serves as a section and as a key, which makes 7 * 7 = 49 entries.
  for (const std::string& section : names)
    for (size_t i = 0; i < std::size(values); ++i) file.set(section, names[i], values[i]);
  ASSERT_TRUE(file.save(path));
  const ConfigFile again = ConfigFile::load(path);
  // The default "none" differs from all the values, so a lost key is noticed even where null is
  // expected.
  for (const std::string& section : names)
    for (size_t i = 0; i < std::size(values); ++i)
      EXPECT_TRUE(same_json(again.get(section, names[i], "none"), values[i])) << section << " " << names[i];
}

TEST_F(ConfigFileTest, DamagedFilesAreKeptAndTold) {
  for (const std::string& damaged : {std::string("[a]\nkey=\"cut o"), std::string("\0\0\0\0\n", 5)}) {
    write_file(path, damaged);
    ConfigFile::load(path);
    write_setting(path, "a", "key", damaged.size());
    // One entry in the second round as well shows that taking the list empties it.
    const std::vector<std::string> kept = ConfigFile::take_damaged();
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(read_file(kept[0]), damaged);
  }
  // The last round wrote the size of the five-byte text.
  EXPECT_EQ(read_setting(path, "a", "key"), 5);
  EXPECT_TRUE(ConfigFile::take_damaged().empty());
}

TEST_F(ConfigFileTest, EditorsMayLeaveOutTheLastLineBreakAndBeginWithAMark) {
  for (const char* end : {"key=5", "key=5\n; a note", "key=5\n[b]", "key=5\nother=a word"}) {
    // The three bytes in front are the UTF-8 byte order mark. The section line ends in \r\n, while
    // the last line has no break and must not pass for a cut-off file.
    write_file(path, std::string("\xEF\xBB\xBF[a]\r\n") + end);
    EXPECT_EQ(read_setting(path, "a", "key"), 5) << end;
    EXPECT_TRUE(ConfigFile::take_damaged().empty()) << end;
  }
}

TEST_F(ConfigFileTest, KeysOfOthersSurvive) {
  EXPECT_FALSE(ConfigFile::load(path).loaded());
  write_file(path, "; a note\n[game]\nboard=\"classic\"\nby_hand = tavern \nlost\n\n[other]\r\nlist=[1, 2.0]\r\n");
  EXPECT_TRUE(write_setting(path, "game", "board", "tides"));
  // The note and the line without "=" are dropped, the bare word is trimmed and quoted, line ends
  // become \n, and 2.0 stays a real.
  EXPECT_EQ(read_file(path), "[game]\nboard=\"tides\"\nby_hand=\"tavern\"\n\n[other]\nlist=[1,2.0]\n");
}

TEST_F(ConfigFileTest, EveryWriteIsSeenAtOnce) {
  for (int i = 10; i < 60; ++i) {  // same length, and faster than the file system's clock
    write_file(path, "[a]\nb=" + std::to_string(i));
    EXPECT_EQ(read_setting(path, "a", "b"), i);
    // Changes to a held ConfigFile stay in that object; a read through the path must still give i.
    ConfigFile held = ConfigFile::load(path);
    held.set("a", "b", 0);
    EXPECT_EQ(read_setting(path, "a", "b"), i);  // not before it is saved
  }
  // One fixed time for the three writes: size and time stay equal, so neither can tell that the
  // content changed.
  const auto before = std::filesystem::file_time_type::clock::now() - std::chrono::seconds(5);
  for (int i = 10; i < 13; ++i) {
    write_file(path, "[a]\nb=" + std::to_string(i));
    std::filesystem::last_write_time(path, before);  // as a clock of whole seconds leaves it
    EXPECT_EQ(read_setting(path, "a", "b"), i);
  }
  delete_file(path);
  // A deleted file must not be answered from what was read before.
  EXPECT_EQ(read_setting(path, "a", "b", "gone"), "gone");
}

}  // namespace
}  // namespace qm
