#pragma once

#include <string>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"

// A drawing surface that writes down what is asked of it: a call a line, colours as in "#ff0000/0.5".
class Recorder : public qelui::sketchling::Sketchling {
public:
    Recorder();
    ~Recorder() override;

    std::string const& Calls() const;

private:
    class Surface;
    explicit Recorder(Surface* surface);
    Surface* mRecording;
};

// What the renderer asks for when it draws the text of an SVG file. Without the calls that every drawing begins and
// ends with: save, option, scale, save ... restore, restore.
std::string DrawingCalls(std::string const& svg, std::string const& css = "");
