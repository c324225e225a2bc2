#include "scene/audio.h"

#include <AL/al.h>
#include <AL/alc.h>
#if __has_include(<AL/alext.h>)
#include <AL/alext.h>
#endif
#ifndef ALC_OUTPUT_LIMITER_SOFT  // the browser's headers lack it
#define ALC_OUTPUT_LIMITER_SOFT 0x199A
#endif
#ifndef ALC_CONNECTED
#define ALC_CONNECTED 0x313
#endif

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <map>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "scene/stage_impl.h"

#if defined(__unix__)
#include <fcntl.h>
#include <unistd.h>
#endif

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#define STB_VORBIS_NO_STDIO
#define STB_VORBIS_NO_PUSHDATA_API
#include <stb/stb_vorbis.h>
#undef L
#undef C
#undef R
#pragma GCC diagnostic pop

namespace qm {

namespace {

constexpr double SHORT = 12;            // seconds; shorter sounds are decoded once, longer ones while they play
constexpr int QUEUED = 4;               // buffers of a stream
constexpr double BUFFER_SECONDS = 0.4;  // together they outlast the longest hitch of a frame
constexpr double REOPEN_SECONDS = 3;    // from one attempt to the next, while a lost device is not back
constexpr int FRAMES_FIRST = 2;         // opening the device may take a while, so show some frames first
// The files leave headroom for sounds that play together. Everything is played this much louder, and a limiter holds
// the peaks.
constexpr float OUTPUT_DB = 9;

float gain(float volume_db) { return volume_db <= -80 ? 0 : std::pow(10.0f, volume_db / 20); }

// Silences stderr: sound libraries print a page of lines about every device that they don't find. Our own log line is
// enough.
class QuietErrors {
#if defined(__unix__)
 public:
  QuietErrors() : _kept(dup(STDERR_FILENO)) {
    const int nowhere = _kept < 0 ? -1 : open("/dev/null", O_WRONLY);
    if (nowhere < 0) return;
    dup2(nowhere, STDERR_FILENO);
    close(nowhere);
  }
  ~QuietErrors() {
    if (_kept < 0) return;
    dup2(_kept, STDERR_FILENO);
    close(_kept);
  }

 private:
  int _kept;
#endif
};

// The sound device, opened when the first sound is due. One that is lost, because it was unplugged or its service
// restarted, is opened anew.
struct Device {
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  int number = 0;  // of this device; buffers that were made for an earlier one are gone

  ~Device() { close(); }
  bool ready() const { return context && !no_display() && scene_detail::may_sound(); }
  void open() {
    if (context || steady_seconds() < _next_try) return;
    if (_open()) {
      ++number;
      return;
    }
    close();
    if (number == 0) QM_WARN("No sound device: the game stays silent.");
    _next_try = number == 0 ? std::numeric_limits<double>::infinity() : steady_seconds() + REOPEN_SECONDS;
  }
  bool is_lost() const {
    ALCint connected = ALC_TRUE;
    if (context && _tells_loss) alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
    return connected == ALC_FALSE;
  }
  void close() {
    if (context) alcMakeContextCurrent(nullptr), alcDestroyContext(context);
    if (device) alcCloseDevice(device);
    context = nullptr, device = nullptr;
  }

 private:
  double _next_try = 0;
  bool _tells_loss = false;

  bool _open() {
    [[maybe_unused]] const QuietErrors quiet;
    device = alcOpenDevice(nullptr);
    _tells_loss = device && alcIsExtensionPresent(device, "ALC_EXT_disconnect");
    const bool limits = device && alcIsExtensionPresent(device, "ALC_SOFT_output_limiter");
    const ALCint wanted[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    context = device ? alcCreateContext(device, limits ? wanted : nullptr) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) return false;
    if (limits) alListenerf(AL_GAIN, gain(OUTPUT_DB));
    return true;
  }
};
Device& device() {
  static Device device;
  return device;
}

std::vector<Voice*>& voices() {
  static std::vector<Voice*> voices;
  return voices;
}

struct CloseVorbis {
  void operator()(stb_vorbis* decoder) const { stb_vorbis_close(decoder); }
};
using Vorbis = std::unique_ptr<stb_vorbis, CloseVorbis>;

Vorbis open_vorbis(const std::string& bytes) {
  int error = 0;
  return Vorbis(stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(bytes.data()),
                                       static_cast<int>(bytes.size()), &error, nullptr));
}

uint32_t little(const std::string& bytes, size_t at, int count) {
  uint32_t value = 0;
  for (int i = 0; i < count; ++i) value |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + i])) << (8 * i);
  return value;
}

constexpr int WAV_WHOLE = 1, WAV_REAL = 3, WAV_SEE_BELOW = 0xFFFE;

int16_t wav_sample(uint32_t raw, int bytes, bool is_real) {
  if (is_real) {
    float real = 0;
    std::memcpy(&real, &raw, 4);
    return static_cast<int16_t>(std::clamp(real, -1.0f, 1.0f) * 32767);
  }
  if (bytes == 1) return static_cast<int16_t>((static_cast<int>(raw) - 128) * 256);
  return static_cast<int16_t>(static_cast<uint16_t>(raw >> (8 * (bytes - 2))));
}

ALenum format(int channels) { return channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16; }

}  // namespace

// ---- Sound ----

struct Sound::Data {
  int channels = 0, rate = 0;
  size_t frames = 0;
  std::vector<int16_t> samples;  // decoded; empty for a sound that is streamed
  std::string vorbis;            // the file's bytes, while `samples` is empty
  ALuint buffer = 0;
  int device = 0;  // the number of the one that has the buffer
  bool has_buffer() const { return buffer != 0 && device == qm::device().number; }

  bool read_wav(const std::string& bytes);
  bool read_vorbis(std::string bytes);
  void decode();
  bool streamed() const { return samples.empty(); }
};

bool Sound::Data::read_wav(const std::string& bytes) {
  int coding = 0, bits = 0;
  for (size_t at = 12; at + 8 <= bytes.size();) {
    const std::string name = bytes.substr(at, 4);
    const size_t length = std::min<size_t>(little(bytes, at + 4, 4), bytes.size() - at - 8);
    at += 8;
    if (name == "fmt " && length >= 16) {
      coding = static_cast<int>(little(bytes, at, 2));
      channels = static_cast<int>(little(bytes, at + 2, 2));
      rate = static_cast<int>(little(bytes, at + 4, 4));
      bits = static_cast<int>(little(bytes, at + 14, 2));
      if (coding == WAV_SEE_BELOW && length >= 26) coding = static_cast<int>(little(bytes, at + 24, 2));
    } else if (name == "data") {
      const int width = bits / 8;
      if ((channels != 1 && channels != 2) || rate <= 0 || width < 1 || width > 4) return false;
      if (coding != WAV_WHOLE && (coding != WAV_REAL || width != 4)) return false;
      frames = length / (static_cast<size_t>(width) * channels);
      samples.resize(frames * channels);
      for (size_t i = 0; i < samples.size(); ++i) {
        samples[i] = wav_sample(little(bytes, at + i * width, width), width, coding == WAV_REAL);
      }
      return frames > 0;
    }
    at += length + length % 2;
  }
  return false;
}

bool Sound::Data::read_vorbis(std::string bytes) {
  const Vorbis decoder = open_vorbis(bytes);
  if (!decoder) return false;
  const stb_vorbis_info info = stb_vorbis_get_info(decoder.get());
  channels = std::min(info.channels, 2);
  rate = static_cast<int>(info.sample_rate);
  frames = stb_vorbis_stream_length_in_samples(decoder.get());
  vorbis = std::move(bytes);
  return frames > 0 && channels > 0;
}

void Sound::Data::decode() {
  if (!streamed() || static_cast<double>(frames) > SHORT * rate) return;
  const Vorbis decoder = open_vorbis(vorbis);
  samples.resize(frames * channels);
  const int got = stb_vorbis_get_samples_short_interleaved(decoder.get(), channels, samples.data(),
                                                           static_cast<int>(samples.size()));
  samples.resize(static_cast<size_t>(std::max(got, 1)) * channels);
  vorbis = {};
}

Sound::Sound() : _data(std::make_unique<Data>()) {}

Sound::~Sound() {
  if (_data->has_buffer() && device().context) alDeleteBuffers(1, &_data->buffer);
}

SoundRef Sound::load(const std::string& path) {
  static std::map<std::string, std::weak_ptr<Sound>> loaded;
  const std::string file = path.starts_with("/") ? path : data_path(path);
  std::weak_ptr<Sound>& known = loaded[file];
  if (SoundRef sound = known.lock()) return sound;
  std::string bytes;
  if (!read_file(file, bytes)) return nullptr;
  const SoundRef sound(new Sound);
  if (!(bytes.starts_with("RIFF") ? sound->_data->read_wav(bytes) : sound->_data->read_vorbis(std::move(bytes)))) {
    QM_WARN("Not a sound that can be played: " + path);
    return nullptr;
  }
  known = sound;
  return sound;
}

double Sound::seconds() const { return static_cast<double>(_data->frames) / _data->rate; }

// ---- Voice ----

struct Voice::Player {
  SoundRef sound;  // null while nothing plays
  float pitch = 1;
  bool loops = false, started = false;
  double silent_since = 0;
  ALuint source = 0;
  Vorbis stream;
  std::vector<ALuint> queue;
  bool stream_over = false;

  void start(float volume);
  bool fill(ALuint buffer);
  bool refill();
  void silence();
  void lose_device();
  bool ended();
};

void Voice::Player::start(float volume) {
  if (!source) alGenSources(1, &source);
  started = true;
  alSourcef(source, AL_PITCH, pitch);
  alSourcef(source, AL_MAX_GAIN, 16);  // where the device allows it; others keep 1
  alGetError();
  alSourcef(source, AL_GAIN, gain(volume));
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
  Sound::Data& data = sound->data();
  data.decode();
  if (data.streamed()) {
    stream = open_vorbis(data.vorbis);
    stream_over = false;
    queue.resize(QUEUED);
    alGenBuffers(QUEUED, queue.data());
    alSourcei(source, AL_LOOPING, AL_FALSE);
    for (const ALuint buffer : queue)
      if (fill(buffer)) alSourceQueueBuffers(source, 1, &buffer);
  } else {
    if (!data.has_buffer()) {
      data.device = device().number;
      alGenBuffers(1, &data.buffer);
      alBufferData(data.buffer, format(data.channels), data.samples.data(),
                   static_cast<ALsizei>(data.samples.size() * 2), data.rate);
    }
    alSourcei(source, AL_BUFFER, static_cast<ALint>(data.buffer));
    alSourcei(source, AL_LOOPING, loops ? AL_TRUE : AL_FALSE);
  }
  alSourcePlay(source);
}

// The next piece of the stream. False when there is none.
bool Voice::Player::fill(ALuint buffer) {
  const Sound::Data& data = sound->data();
  std::vector<int16_t> piece(static_cast<size_t>(data.rate * BUFFER_SECONDS) * data.channels);
  size_t got = 0;
  while (got < piece.size() && !stream_over) {
    const int frames = stb_vorbis_get_samples_short_interleaved(stream.get(), data.channels, piece.data() + got,
                                                                static_cast<int>(piece.size() - got));
    got += static_cast<size_t>(frames) * data.channels;
    if (frames == 0 && (!loops || !stb_vorbis_seek_start(stream.get()))) stream_over = true;
  }
  if (got == 0) return false;
  alBufferData(buffer, format(data.channels), piece.data(), static_cast<ALsizei>(got * 2), data.rate);
  return true;
}

bool Voice::Player::refill() {
  ALint played = 0;
  alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
  for (; played > 0; --played) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(source, 1, &buffer);
    if (fill(buffer)) alSourceQueueBuffers(source, 1, &buffer);
  }
  ALint queued = 0;
  alGetSourcei(source, AL_BUFFERS_QUEUED, &queued);
  return queued > 0;
}

void Voice::Player::silence() {
  if (source && device().context) {
    alSourceStop(source);
    alSourcei(source, AL_BUFFER, 0);  // also clears the queue
    if (!queue.empty()) alDeleteBuffers(static_cast<ALsizei>(queue.size()), queue.data());
  }
  queue.clear();
  stream.reset();
  sound.reset();
  started = false;
}

// The sound goes on in silence. If it still lasts when a device is back, it begins anew.
void Voice::Player::lose_device() {
  SoundRef kept = sound;
  silence();
  sound = std::move(kept);
  silent_since = steady_seconds();
  if (source) alDeleteSources(1, &source);
  source = 0;
}

bool Voice::Player::ended() {
  if (!started) return !loops && steady_seconds() - silent_since >= sound->seconds() / pitch;
  const bool more = queue.empty() || refill();
  ALint state = 0;
  alGetSourcei(source, AL_SOURCE_STATE, &state);
  if (state != AL_STOPPED) return false;
  if (queue.empty() || !more) return true;
  alSourcePlay(source);  // a long frame had emptied the queue
  return false;
}

Voice::Voice() : _player(std::make_unique<Player>()) { voices().push_back(this); }

Voice::~Voice() {
  std::erase(voices(), this);
  _player->silence();
  if (_player->source && device().context) alDeleteSources(1, &_player->source);
}

void Voice::play(SoundRef sound, float volume_db, float pitch) {
  stop();
  _volume = volume_db;
  if (!sound) return;
  _player->sound = std::move(sound);
  _player->pitch = std::max(pitch, 0.01f);
  _player->loops = _loops;
  _player->silent_since = steady_seconds();
  if (device().ready()) _player->start(_volume);
}

void Voice::stop() { _player->silence(); }
void Voice::lose_device() { _player->lose_device(); }

bool Voice::playing() const { return _player->sound != nullptr; }

void Voice::set_volume_db(float volume) {
  if (volume == _volume) return;
  _volume = volume;
  if (_player->started) alSourcef(_player->source, AL_GAIN, gain(volume));
}

void Voice::set_loops(bool on) { _loops = on; }

bool Voice::poll() {
  if (!playing()) return false;
  if (!_player->started && device().ready()) _player->start(_volume);
  if (!_player->ended()) return false;
  stop();
  return true;
}

void stop_all_sound() {
  for (Voice* voice : voices()) voice->stop();
}

void scene_detail::poll_sound() {
  const std::vector<Voice*> all = voices();
  if (device().is_lost()) {
    for (Voice* voice : all) voice->lose_device();
    device().close();
  }
  const bool wanted = std::any_of(all.begin(), all.end(), [](const Voice* voice) { return voice->playing(); });
  const bool due = wanted && Stage::exists() && Stage::get().frame_number() >= FRAMES_FIRST;
  if (!no_display() && (due || opens_sound_early())) device().open();
  for (Voice* voice : all) {
    const bool there = std::find(voices().begin(), voices().end(), voice) != voices().end();
    if (there && voice->poll()) voice->on_finished.emit();
  }
}

}  // namespace qm
