#include "gui/draw/Display.h"

#include "core/sync/Worker.h"
#include "platform/Window.h"

ClassCApp App;

ClassCApp::ClassCApp() = default;
ClassCApp::~ClassCApp() { StopDisplay(); }

bool ClassCApp::StartDisplay(int width, int height, Window* shown) {
    if (width <= 0 || height <= 0) return false;
    const std::lock_guard held(Screen);
    for (auto& layer : Layers) layer = std::make_unique<Surface>(width, height);
    Shown = shown;
    return true;
}

void ClassCApp::StopDisplay() {
    Watch(nullptr);
    const std::lock_guard held(Screen);
    for (auto& layer : Layers) layer.reset();
    Shown = nullptr;
}

static void Add(std::optional<Rect>& all, const Rect& one) {
    if (!all)
        all = one;
    else
        all = {std::min(all->X0, one.X0), std::min(all->Y0, one.Y0), std::max(all->X1, one.X1),
               std::max(all->Y1, one.Y1)};
}

void ClassCApp::Present(Rect area) {
    const std::lock_guard held(Screen);
    if (!Layers[0]) return;
    if (area != WholeArea)
        area = {std::min(area.X0, area.X1), std::min(area.Y0, area.Y1), std::max(area.X0, area.X1),
                std::max(area.Y0, area.Y1)};
    area = Layers[0]->Visible(area);
    if (area.Width() <= 0 || area.Height() <= 0) return;
    if (IsHeld) return Add(Kept, area);
    if (Shown) Shown->Present(Layers[0]->Pixels(), Layers[0]->Width(), area.X0, area.Y0, area.Width(), area.Height());
    if (!Viewer) return;
    Add(Unseen, area);
    Refresh->Wake();
}

void ClassCApp::Flash(Rect area, int ms) {
    const std::lock_guard held(Screen);
    if (!Layers[0] || !Shown) return;
    area = Layers[0]->Clamp(Placed(area));
    Shown->Flash(area.X0, area.Y0, area.Width(), area.Height(), static_cast<uint32_t>(ms));
}

void ClassCApp::Hold(bool on) {
    std::optional<Rect> changed;
    {
        const std::lock_guard held(Screen);
        IsHeld = on;
        if (!on) changed = std::exchange(Kept, {});
    }
    if (changed) Present(*changed);
}

void ClassCApp::Watch(ScreenViewer* viewer) {
    std::unique_ptr<Worker> last;
    {
        const std::lock_guard held(Screen);
        last = std::move(Refresh);
        Viewer = nullptr;
        Unseen.reset();
    }
    last.reset(); // ends outside the lock, which its last step may want
    if (!viewer) return;
    const std::lock_guard held(Screen);
    Viewer = viewer;
    Refresh = std::make_unique<Worker>([this] { TellViewer(); });
}

void ClassCApp::TellViewer() {
    const std::lock_guard held(Screen);
    const auto changed = std::exchange(Unseen, {});
    if (changed && Viewer) Viewer->Changed(*Layers[0], *changed);
}

Point ClassCApp::Placed(Point at) const { return {at.X + Corner.X, at.Y + Corner.Y}; }

// An edge of -1 stays what it is: the last column or row.
Rect ClassCApp::Placed(Rect area) const {
    const auto edge = [](int at, int from) { return at == -1 ? -1 : at + from; };
    return {area.X0 + Corner.X, area.Y0 + Corner.Y, edge(area.X1, Corner.X), edge(area.Y1, Corner.Y)};
}

// The one way to a layer. draw answers which part it changed; on the screen layer that is shown at once.
template<class F> bool ClassCApp::Draw(int layer, F draw) {
    Rect changed;
    {
        const std::lock_guard held(Screen);
        Surface* surface = GetSurface(layer);
        if (!surface) return false;
        changed = draw(*surface);
    }
    if (layer == ScreenLayer) Present(changed);
    return true;
}

// What changes the pixels of an area where they are.
template<class F> bool ClassCApp::Change(int layer, Rect area, F change) {
    return Draw(layer, [&](Surface& to) {
        area = to.Clamp(Placed(area));
        change(to, area);
        return area;
    });
}

static Rect AreaAt(Point corner, int width, int height) {
    return {corner.X, corner.Y, corner.X + width - 1, corner.Y + height - 1};
}

bool ClassCApp::DrawText(int layer, std::string_view text, Point at, const Font& font, Colour ink, Colour ground,
                         Rect clip) {
    at = Placed(at);
    clip = clip == WholeArea ? clip : Placed(clip);
    return Draw(layer, [&](Surface& to) {
        const Rect line = AreaAt(at, font.Width(text), font.Height());
        if (ground != NoColour && !text.empty()) to.Fill(to.Visible(line), ground);
        font.Draw(to, text, at, ink, clip);
        return Rect{line.X0 - 2, line.Y0 - font.Height() / 4, line.X1 + 2, line.Y1 + 2}; // ink beside the line's cell
    });
}

bool ClassCApp::DrawImage(int layer, const CImage& image, int x, int y, Rect from) {
    const Point at = Placed(Point{x, y});
    return image && Draw(layer, [&](Surface& to) {
               image->Draw(to, at, from);
               return AreaAt(at, image.Width(), image.Height());
           });
}

bool ClassCApp::DrawImageTransparent(int layer, const CImage& image, int x, int y, Rect from) {
    const Point at = Placed(Point{x, y});
    return image && image->IsKeyed() && Draw(layer, [&](Surface& to) {
               image->DrawTransparent(to, at, from);
               return AreaAt(at, image.Width(), image.Height());
           });
}

bool ClassCApp::FillRect(int layer, Rect area, Colour colour) {
    return Change(layer, area, [=](Surface& to, Rect placed) { to.Fill(placed, colour); });
}

bool ClassCApp::InvertRect(int layer, Rect area) {
    return Change(layer, area, [](Surface& to, Rect placed) { to.Invert(placed); });
}

bool ClassCApp::ShadeArea(int layer, Rect area, bool blueOnly, int amount) {
    return Change(layer, area, [=](Surface& to, Rect placed) { to.Shade(placed, blueOnly, amount); });
}

bool ClassCApp::ChangeLuminance(int layer, Rect area, bool byDoubling, int amount) {
    return Change(layer, area, [=](Surface& to, Rect placed) { to.Brighten(placed, byDoubling, amount); });
}

bool ClassCApp::DrawRect(int layer, Rect area, Colour colour, int thickness) {
    return Draw(layer, [&](Surface& to) {
        const Rect placed = Placed(area);
        to.Frame(placed, colour, thickness);
        return Rect{placed.X0 - thickness, placed.Y0 - thickness, placed.X1 + thickness, placed.Y1 + thickness};
    });
}

bool ClassCApp::Line(int layer, Point from, Point to, Colour colour, int thickness) {
    return Draw(layer, [&](Surface& surface) {
        surface.Line(Placed(from), Placed(to), colour, thickness);
        const Rect line = Placed(
            Rect{std::min(from.X, to.X), std::min(from.Y, to.Y), std::max(from.X, to.X), std::max(from.Y, to.Y)});
        return Rect{line.X0 - thickness, line.Y0 - thickness, line.X1 + thickness, line.Y1 + thickness};
    });
}

bool ClassCApp::SetPixel(int layer, Point at, Colour colour) { return Line(layer, at, at, colour); }

bool ClassCApp::Blit(int from, Rect area, int to, Point at) {
    return GetSurface(from) && RestoreArea(*GetSurface(from), Placed(area), to, at);
}

bool ClassCApp::MirrorCopy(int from, Rect area, int to, Point at, Mirror mirror) {
    const Surface* source = GetSurface(from);
    return source && Draw(to, [&](Surface& target) {
               area = source->Clamp(Placed(area));
               source->Flip(target, area, Placed(at), mirror);
               return AreaAt(Placed(at), area.Width(), area.Height());
           });
}

bool ClassCApp::Stretch(int from, Rect area, int to, Rect into) {
    return GetSurface(from) && StretchFromSurface(*GetSurface(from), Placed(area), to, into);
}

std::unique_ptr<Surface> ClassCApp::SaveArea(int layer, Rect area) {
    const std::lock_guard held(Screen);
    const Surface* surface = GetSurface(layer);
    if (!surface) return nullptr;
    area = surface->Clamp(Placed(area));
    auto saved = std::make_unique<Surface>(area.Width(), area.Height());
    surface->Blit(*saved, area, {0, 0});
    return saved;
}

bool ClassCApp::RestoreArea(const Surface& saved, Rect from, int layer, Point at) {
    return Draw(layer, [&](Surface& to) {
        from = saved.Clamp(from);
        saved.Blit(to, from, Placed(at));
        return AreaAt(Placed(at), from.Width(), from.Height());
    });
}

bool ClassCApp::BlitToSurface(int layer, Rect area, Surface& to, Point at) {
    const std::lock_guard held(Screen);
    const Surface* surface = GetSurface(layer);
    if (surface) surface->Blit(to, Placed(area), at);
    return surface;
}

bool ClassCApp::StretchFromSurface(const Surface& source, Rect from, int layer, Rect into) {
    return Draw(layer, [&](Surface& to) {
        source.Stretch(to, from, Placed(into));
        return Placed(into);
    });
}

bool ClassCApp::SaveAreaToFile(int layer, Rect area, const Path& path, PictureFormat format, int quality,
                               const Path* palette) {
    const auto picture = SaveArea(layer, area); // so that nobody waits for the disk to see the screen
    return picture && SavePicture(*picture, WholeArea, path, format, quality, palette);
}

std::vector<ShownText> ClassCApp::TextsOn(int layer) {
    const std::lock_guard held(Screen);
    const Surface* surface = GetSurface(layer);
    return surface ? surface->Texts.All() : std::vector<ShownText>();
}
