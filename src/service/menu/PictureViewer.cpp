#include "data/store/DatabaseBackup.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonSet.h"
#include "service/Interval.h"
#include "service/menu/Viewers.h"
#include "zones/PictureViewerZones.h"
#include "zones/Screens.h"

namespace {

constexpr Msg NotFound{26, "Not found_|t.", 26};
constexpr uint32_t SlideMs = 3000;

enum PictureKeyValue : uint8_t { PreviousPicture = 1, NextPicture, LeavePictures }; // and their zones
constexpr ButtonPlace PictureButtons[] = {{LeavePictures, LeavePictures, ButtonPlace::Area},
                                          {PreviousPicture, PreviousPicture, ButtonPlace::Area},
                                          {NextPicture, NextPicture, ButtonPlace::Area}};

class PictureViewer : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord&) override {
        if (IsSlideShow && !Pictures.empty() && Slide.IsDue()) Step(1);
    }

    void Step(int by);

    std::vector<FolderEntry> Pictures;
    size_t Shown = 0;
    bool IsSlideShow = false;
    Interval Slide{SlideMs};
    std::optional<ButtonSet> Buttons;
};

void PictureViewer::Enter(EventRecord& event) {
    IsSlideShow = std::exchange(event.ScreenParam, 0) == SlideShow;
    Pictures = Folder_Entries(Path(StorageCard) + "\\Demo\\*.jpg", Files);
    if (Pictures.empty()) {
        Tell(NotFound, {Word("Images")});
        return Screen_GoTo(event, Screens::Start);
    }
    Buttons.emplace(PictureButtons);
    Buttons->Show(IsSlideShow ? 0b001 : 0b111);
    Step(0);
}

void PictureViewer::Step(int by) {
    Shown = (Shown + Pictures.size() + by) % Pictures.size();
    const CImage picture(Pictures[Shown].Full());
    if (!picture) return;
    const Rect frame = ScreenLayout_Zone(PictureViewerZones::Picture).Area();
    App.FillRect(ClassCApp::ScreenLayer, frame, 0);
    App.DrawImage(ClassCApp::ScreenLayer, picture, frame.X0, frame.Y0,
                  {0, 0, std::min(frame.Width(), picture.Width()) - 1, std::min(frame.Height(), picture.Height()) - 1});
}

void PictureViewer::On(EventRecord& event) {
    if (event.Code != EventCode::Button) return;
    if (event.KeyId == LeavePictures) return Screen_GoTo(event, Screens::Start);
    Step(event.KeyId == PreviousPicture ? -1 : 1);
}

} // namespace

void ImageViewer_Run(EventRecord& event) { PictureViewer().Run(event); }
