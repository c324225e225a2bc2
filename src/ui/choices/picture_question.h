// Asks the player for a picture file: in the desktop's own dialog where there is one, else in a small list of folders
// and pictures of our own. The answer arrives as a signal; if the player cancels, there is none.
#pragma once

#include <memory>
#include <string>

#include "scene/node.h"
#include "scene/ref.h"

namespace qm {

class DesktopDialog;
class PictureList;

class PictureQuestion : public Node {
 public:
  explicit PictureQuestion(std::string title);
  ~PictureQuestion() override;
  void ask();                    // again: a new dialog takes the place of the open one
  Signal<std::string> answered;  // with the path
  void update(double dt) override;

 private:
  PictureList* _own_list();
  const std::string _title;
  std::unique_ptr<DesktopDialog> _dialog;  // while it is open
  Ref<PictureList> _own;
};

}  // namespace qm
