#pragma once

#include "engine/object/maths/Vectors.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

#include <functional>
#include <source_location>

namespace Engine {
class SceneObject;
}

// Plays the sample as players do: built by the builder, started from its package, with all else on a content server, driven by the client's
// own frame. Time moves by 1/30 s a frame, so every run is the same.
class Play {
public:
    // With a key its packaged scripts are enciphered. Without a game server, "127.0.0.1:7171", the player is alone.
    explicit Play(const std::string& cipherKey = "", const std::string& gameServer = "");
    ~Play(); // ends the game and prints the figures of the run

    // Plays until the condition holds. False if it still does not after five minutes of real time, in which no frame counts for more than a
    // second: on a busy machine one that compiles shaders may take minutes.
    bool Until(const std::function<bool()>& condition);
    // The game's clock runs faster than the real one: a frame leaves the content server a moment for what it is asked for.
    void Frames(int count);
    void End();   // as when the window is closed
    void Start(); // after that, on the same device

    // What fingers and keys do, a frame each. A screen's parts are found from its own object: "Login/Window/Enter", "Loading/Bar".
    void Tap(const std::string& part);
    void Tap(const Engine::Vector2& pixel);
    void Type(const std::string& text);
    // The player gives his name and enters the field.
    void Enter(const std::string& name);
    static Engine::SceneObject& At(const std::string& part);
    static Engine::Vector2 OnScreen(const std::string& part);      // its middle
    static Engine::Vector2 OnScreen(const Engine::Vector3& point); // of the world
    static void Run(const std::string& script);                    // Lua

    // No wind, no mill and no other players; the geese are back where the scene has put them, and the smoke is as after some seconds.
    static void HoldStill();
    // Somebody who stands there and looks at a point, in clothes that `clothes.lua` lists. `HoldStill` leaves him there.
    void AddPerson(const std::string& coat, const std::string& hat, const Engine::Vector2& place, const Engine::Vector2& point);
    static bool IsFieldThere();
    // Compares the screen with `pictures/NAME.png` beside the test's source, once the field is there, while all holds still and the lamp
    // hangs straight.
    void Picture(const std::string& name, const std::source_location& test = std::source_location::current());

    std::unique_ptr<Engine::ContentServer> contentServer; // none: out of order
    static const std::filesystem::path out;               // where the sample is built

    static std::vector<std::string> Log(const std::string& start = ""); // the messages that begin so, in order
    static std::vector<std::string> Errors();                           // warnings, too

private:
    const std::string cipherKey, gameServer;
    const TemporaryFolder data;     // the player's own
    std::vector<double> frameTimes; // in milliseconds
    bool isRunning = false;

    void PrintFigures();
};
