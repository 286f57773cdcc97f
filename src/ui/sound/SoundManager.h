#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "platform/files/LoadQueue.h"
#include "platform/sound/SoundPlayer.h"

namespace ravelo {

// Plays every sound of the game, by collection and name:
//
//   SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK);
//   SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::ACTIVATE_STRIPED,
//                      {.instance = "parallel", .restart = false, .maxParallelSounds = 5});
//   SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::MUSIC_IN_GAME, {.loop =
//   SoundManager::ENDLESS});
//
// A file that has not been read yet is read when it is first played: that sound comes a little late, and one
// that was asked for under an instance of its own not at all. One that can't be had is silent, and the next
// play tries again.
//
// The files stand beside the program, those of the voices in a folder for each language. A build without them
// (a page) loads them from the static server and keeps them on the device until the game's content has
// another version; the setting "SOUNDS_SERVER" names another place for any build.
class SoundManager : public EventDispatcher, public Lifetime {
 public:
  static constexpr std::string_view COLLECTION_SOUNDS = "sounds_sound";  // effects and dialogs
  static constexpr std::string_view COLLECTION_MUSIC = "music_sound";
  static constexpr std::string_view COLLECTION_VOICE = "voice_sound";  // speaks the player's language
  static constexpr int ENDLESS = SoundPlayer::ENDLESS;

  struct Options {
    // Sounds of one name and instance take each other's place; without an instance, all of one name. One
    // that contains "parallel" lets copies sound side by side.
    std::string_view instance = {};
    int loop = 0;  // how often it is repeated
    // Begins anew if it is sounding. Else it is left alone.
    bool restart = true;
    int maxParallelSounds = 15;  // one more than there may be copies
    // Milliseconds until it begins, drawn between the two.
    double minDelay = 0, maxDelay = 0;
  };

  // No name, and "silence", play nothing.
  static void play(std::string_view collection, std::string_view name, const Options& options);
  static void play(std::string_view collection, std::string_view name) { play(collection, name, {}); }
  // Repeats it for some seconds.
  static void playLooped(std::string_view collection, std::string_view name, double seconds,
                         std::string_view instance = {}, bool restart = true);

  static void stop(std::string_view collection, std::string_view name, std::string_view instance = {});
  static void stopAll(std::string_view collection = {});  // without a collection, all of them

  // From 0 to 1. What sounds follows at once; at 0 it runs on.
  static void changeCollectionVolumeLevel(std::string_view collection, double volume);
  static void changeSoundVolumeLevel(std::string_view collection, std::string_view name, double volume);
  static double volumeLevel();  // of everything
  static void setVolumeLevel(double volume);

  // Reads all effects, so that none comes late. Once the first screen is there.
  static void startSoundsPreloading();
  // Reads one more, which is played by its file's name. A short address lies below "sources/Sounds/" of the
  // static server. Of this and every other sound the one manager tells FwEventType::SOUND_LOADING_COMPLETE,
  // or SOUND_LOADING_ERROR.
  static void loadSound(std::string_view uri, std::string_view collection);
  static SoundManager& getInstance();
  // They make room in memory. The game's own sounds are read again when they are next played.
  static void removeSound(std::string_view collection, std::string_view name);
  static void removeCollection(std::string_view collection);
  // Forgets what was spoken in another language. It happens by itself when the next voice is played.
  static void relocalizeSounds();

  SoundManager();

 private:
  enum class State : std::uint8_t { UNKNOWN, LOADING, READY };
  struct Recording {
    State state = State::UNKNOWN;
    std::shared_ptr<Sound> sound;
    std::optional<int> waitingLoop;  // it was asked for before its file was there
    bool hasFailed = false;          // which is told once
  };
  struct Playing {
    double volume;  // beside its sound's and its collection's
    SoundPlayer::Channel channel = 0;
  };
  template <class Content>
  using Table = std::map<std::string, Content, std::less<>>;

  void start(std::string_view collection, std::string_view name, const Options& options);
  bool startOn(const std::string& key, Playing playing, const std::shared_ptr<Sound>& sound, int loop);
  void onEnd(const std::string& key);
  void load(std::string_view collection, std::string_view name, Recording& recording);
  void fetch(const std::string& file, std::string address);
  void decode(const std::string& file, std::string content, bool isKept);
  void onLoaded(const std::string& file, std::shared_ptr<Sound> sound);
  void stopKey(const std::string& key);
  void stopPlaying(std::string_view collection);
  void applyVolumes();
  double volumeOf(const std::string& key, const Playing& playing) const;

  LoadQueue _queue;
  std::string _soundsLocale;     // of the voices that were read
  Table<Recording> _recordings;  // by "collection|name"
  Table<Playing> _playing;       // by "collection|name|instance"
  Table<double> _volumes;        // of "collection" and of "collection|name"
  double _volume = 1;
  bool _isSuspended = false;  // the player looks at something else
};

}  // namespace ravelo
