// A list of folders and their pictures, to choose one where the desktop has no dialog for it.
#pragma once

#include <string>

#include "ui/toolkit/modal.h"

namespace qm {

class PictureList : public Modal {
 public:
  explicit PictureList(std::string title);
  void open(const std::string& folder);
  Signal<std::string> chosen;  // with the path; the list has closed itself

 private:
  void _show(const std::string& folder);
  void _add_line(std::string text, std::function<void()> pressed);
  Label* _where;
  Scroll* _scroll;
  Column* _lines;
};

}  // namespace qm
