// The functions of web/library.js, by which the game uses its browser. Only files of the browser build include this.
// The caller frees the returned texts; `taken` does so.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <string>

extern "C" {
int qm_request_begin(const char* method, const char* url, const char* headers, const void* body, size_t length,
                     double seconds, double most_bytes);
int qm_request_state(int id);
int qm_request_status(int id);
char* qm_request_headers(int id);
size_t qm_request_length(int id);
void qm_request_read(int id, void* to);
void qm_request_end(int id);

int qm_socket_open(const char* url, double most_bytes);
int qm_socket_state(int id);
size_t qm_socket_waiting(int id);
void qm_socket_send(int id, const char* text);
char* qm_socket_receive(int id);
char* qm_socket_reason(int id);
void qm_socket_close(int id, const char* reason);
void qm_socket_end(int id);

int qm_saved_keep(const char* path);

void qm_picture_ask(const char* endings);  // the browser's dialog for files that end so: ".png,.jpg"
char* qm_picture_chosen();                 // path of the player's picture; null: none yet

char* qm_page_run(const char* script);
void qm_page_frames(void (*frame)(void* data), void* data);  // from now on, until the page closes
int qm_page_part(const char* name);
void qm_page_fetch_parts(const char* up_to);
void qm_page_cannot_draw();
enum { QM_TOUCH = 1, QM_ANDROID = 2, QM_IOS = 4 };
int qm_page_device();
int qm_page_pressed();  // the player has pressed something, which allows sound
void qm_page_insets(double* left_top_right_bottom);
double qm_page_keyboard();  // how much of the page a phone's keyboard covers
void qm_page_cursor(const char* name);
int qm_page_back();          // true once for each step back, as with a phone's button
void qm_page_back_unused();  // the game did not use the step: the next one leaves the page

// Pictures that the browser decodes beside the main thread. The first call of `late` starts it; false: the picture can
// be taken, or has failed.
int qm_picture_late(const char* path);
int qm_picture_take(const char* path, int* width_and_height);  // false: there is none
int qm_picture_upload(int levels);  // the picture just taken, into the bound texture; true: it is opaque

// A word in the system's fonts. Its width is a share of the font size. `draw` returns the coverage of each pixel, which
// the caller frees. `place`: left and top (upward) from the pen, width and height.
double qm_word_width(const char* text, int weight);
uint8_t* qm_word_draw(const char* text, int weight, double pixels, double outline, double shift, int* place);

void qm_text_begin(bool on);
char* qm_text_next();  // "\b" for a backspace; null: no input
void qm_text_copy(const char* text);
}

namespace qm {

inline std::string taken(char* text) {
  std::string copy = text ? text : "";
  std::free(text);
  return copy;
}

}  // namespace qm
