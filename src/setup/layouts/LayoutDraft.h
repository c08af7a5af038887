// A key page that was made by hand, with its picture, while it is edited. Nothing is written before Store.
#pragma once

#include "core/Stringx.h"
#include "data/keys/KeypadLayout.h"
#include "gui/draw/Surface.h"

#include <functional>
#include <map>
#include <memory>

Path LayoutTemplate_File(uint16_t n, const char* extension);

class LayoutDraft {
public:
    static std::optional<LayoutDraft> Stored(uint16_t n);
    static std::optional<LayoutDraft> FromTemplate(uint16_t model, uint16_t n); // nothing: there is no such template

    bool IsShared(uint8_t key) const { return key >= Page.KeyCount; } // a key of the functional area
    void Show() const;                                                // on the screen

    void Exchange(uint8_t a, uint8_t b); // their places
    void Switch(uint8_t key);            // on or off
    void Erase(uint8_t key);
    void SetFunction(uint8_t key, const CommandRecord&);
    void PaintFace(uint8_t key, const Stringx& caption, const Path& picture = {}); // on a blank key

    bool Store();

    KeypadLayoutRecord Page{};
    bool IsChanged = false;

private:
    bool LoadPicture(const Path&);
    void Paint(const std::function<void()>&);
    void Touch(uint8_t key);

    std::unique_ptr<Surface> Picture;
    std::map<uint8_t, std::unique_ptr<Surface>> BeforeDimmed;
    bool SharedChanged = false;
};

Path FunctionPicture_File(int command, int number);
