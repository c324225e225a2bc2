// quillmark-tools: what authors of the game's data and rules need on the command line.
#include <cstdio>
#include <string>
#include <vector>

#include "base/platform.h"
#include "tools/art_folder.h"
#include "tools/card_sheet.h"
#include "tools/catalogue_commands.h"
#include "tools/immersive_sheet.h"
#include "tools/play_command.h"
#include "tools/sim_command.h"
#include "tools/text_commands.h"

namespace {

// One row of the command table. The help text and the dispatch both read it, so a new command
// needs just a new row. The run function gets the words behind the command's name.
struct Command {
  const char* name;
  const char* usage;
  const char* help;
  int (*run)(const std::vector<std::string>& args);  // the program's exit code
};

// Names are compared whole, so a shortened name is not recognised.
constexpr Command COMMANDS[] = {
    {"check-data", "[FOLDER]", "report what is wrong with the card data", qm::check_data_command},
    {"card", "NAME | --all", "show a card, or list them all", qm::card_command},
    {"card-sheet", "[FILE.png]", "draw every card into one picture", qm::card_sheet_command},
    {"immersive-sheet", "[FILE.png]", "draw every card's art as large as a window", qm::immersive_sheet_command},
    {"art-folder", "FOLDER", "write the card pictures that a web page fetches", qm::art_folder_command},
    {"texts", "[--locale es] [NAME]", "print what cards say, and the glossary", qm::texts_command},
    {"sim", "--decks A,B | --table", "let computer opponents play each other", qm::sim_command},
    {"play", "[--vs LEVEL] [--seed N]", "play a match here", qm::play_command},
};

// Answers 2, the exit code for a call that was not understood, so that main can return it
// directly.
int show_help() {
  std::puts("quillmark-tools COMMAND ...");
  for (const Command& command : COMMANDS) std::printf("  %-16s %-22s %s\n", command.name, command.usage, command.help);
  return 2;
}

}  // namespace

int main(int count, char** values) {
  std::vector<std::string> args(values + 1, values + count);
  if (args.empty()) return show_help();
  // Stored before the command's name is removed, and before the command runs: many options are
  // read through option() and has_option() instead of the vector passed on, and sim_command
  // ignores that vector entirely.
  qm::set_arguments(args);
  const std::string name = args.front();
  args.erase(args.begin());
  for (const Command& command : COMMANDS)
    if (name == command.name) return command.run(args);
  // An unknown command gets the same help and exit code as no command at all.
  return show_help();
}
