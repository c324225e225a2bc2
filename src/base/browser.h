// What a browser does for the game: the functions of web/library.js. Only files of the browser build include it. We
// have to free the texts that it returns; `taken` does so.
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

char* qm_page_run(const char* script);
void qm_page_frames(void (*frame)(void* data), void* data);  // from now on, until the page closes
int qm_page_part(const char* name);
void qm_page_fetch_parts(const char* up_to);
void qm_page_cannot_draw();
enum { QM_TOUCH = 1, QM_ANDROID = 2, QM_IOS = 4 };
int qm_page_device();
int qm_page_pressed();  // the player has touched it, so that it may sound
void qm_page_insets(double* left_top_right_bottom);
double qm_page_keyboard();  // how much of the page a phone's keyboard covers
void qm_page_cursor(const char* name);
int qm_page_back();          // the player went a step back, as with a phone's button; true once for each
void qm_page_back_unused();  // the game had no use for it: the next one leaves the page

// Pictures that the browser decodes beside the main thread. The first asks for one that was not asked for yet; false:
// it can be taken, or never will.
int qm_picture_late(const char* path);
int qm_picture_take(const char* path, int* width_and_height);  // false: it is not there
int qm_picture_upload(int levels);  // the one just taken, into the texture that is bound; true: no pixel is clear

// A word in the system's fonts: its width as a share of the size, and how much of each pixel it covers, which is ours
// to free. `place`: left and top (upward) of its first pixel from the pen, width and height.
double qm_word_width(const char* text, int weight);
uint8_t* qm_word_draw(const char* text, int weight, double pixels, double outline, double shift, int* place);

void qm_text_begin(bool on);
char* qm_text_next();  // "\b" for a step back; null: nothing has been written
void qm_text_copy(const char* text);
}

namespace qm {

inline std::string taken(char* text) {
  std::string copy = text ? text : "";
  std::free(text);
  return copy;
}

}  // namespace qm
