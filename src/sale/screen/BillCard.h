// A bill drawn as a card that can be touched: one part of a split bill, the guest of one seat, a closed document.
#pragma once

#include "gui/widgets/CardSkinFile.h"
#include "gui/widgets/Widget.h"
#include "sale/screen/CardLines.h"

class BillCard : public CWidget {
public:
    // False: there is no such skin, the one before stays.
    bool LoadSkin(const Path& prefix, bool selected);      // "..._On" or "..._Off"
    bool LoadDocumentSkin(const Path& prefix, char state); // a letter, see PictureOf

    void Draw(Point, const TrackRecord&, const CardOptions& = {}); // Hide() takes it off the screen again
    Point Size() const { return {Skin.X1 - Skin.X0, Skin.Y1 - Skin.Y0}; }

private:
    bool Load(const Path& skin, const Path& picture);
    void Write(const CardText&, const Stringx&, int down = 0) const;
    void DrawHead(const TrackRecord&, const CardOptions&) const;
    void DrawSeat(int seat) const;
    void DrawPeople(const TrackRecord&, const CardOptions&) const;
    void DrawRows(const TrackRecord&, const CardOptions&) const;

    CardSkin Skin{};
    Path SkinFile;
    Point Corner;
};

Path WaiterPhoto(uint16_t waiter);
