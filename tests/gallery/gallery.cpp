#include <QApplication>
#include <QCommandLineParser>
#include <QPainter>
#include <QPixmap>
#include <QWidget>
#include <fstream>
#include <iterator>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/Theme.h"

using namespace qelui;
using namespace qelui::controls;

namespace {

// A sheet with a corner cut off, in the theme's colour.
void SupplyPicture(ui::Message* message) {
    QImage picture(QSize(16, 16) * qApp->devicePixelRatio(), QImage::Format_ARGB32_Premultiplied);
    picture.setDevicePixelRatio(qApp->devicePixelRatio());
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(native::ToQt(ui::GetColor(ui::kTextColor)));
    painter.drawPolygon(QPolygonF({{3, 1}, {10, 1}, {13, 4}, {13, 15}, {3, 15}}));
    painter.end();
    dynamic_cast<UI_PictureSupplyMessage*>(message)->SetImage(native::MakeImage(picture));
}

Ptr<ui::UI_Node> MakeNode(UTF16String const& kind) {
    if (kind == u"UI_TextEditSearch") return new UI_SearchBox;
    if (kind == u"UI_HotTextButton") return new UI_HotTextButton;
    return nullptr;
}

Ptr<ui::UI_Node> MakeControls() {
    std::ifstream file(GALLERY_FOLDER "/gallery.ui");
    Ptr<ui::UI_Node> const root = ui::UI_NodeBuilder::Build({std::istreambuf_iterator<char>(file), {}}, MakeNode);
    root->GetTypedControlForID<UI_ProgressBar>("busy")->SetValueUnknown();
    for (char const* id : {"picture", "pictureBorder", "pictureDisabled"}) {
        root->GetTypedControlForID<UI_PictureButton>(id)->SetImageSupplyFunction(SupplyPicture);
    }
    root->GetTypedControlForID<UI_PictureButton>("pictureBorder")->SetDisplayBorderAlways(true);
    root->GetTypedControlForID<UI_PicturePopup>("picturePopup")->SetImageSupplyFunction(SupplyPicture);
    root->GetTypedControlForID<UI_ListBox>("list")->SelectItem(2);
    root->GetTypedControlForID<UI_StaticText>("bold")->SetTextTruncation(kCutMiddle);
    root->GetTypedControlForID<UI_StaticText>("path")->SetTextTruncation(kCutMiddle);
    root->GetTypedControlForID<UI_OutlineBox>("box")->SetClipRectForHeaderView(
        root->GetTypedControlForID<UI_StaticText>("boxTitle"));

    auto* const scroll = root->GetTypedControlForID<UI_ScrollView>("scroll");
    for (int i = 0; i < 12; ++i) {
        Ptr<UI_StaticText> const line = new UI_StaticText;
        line->SetValue(u"A line in a scroll view");
        line->UI_SetLocalRectF({8, 4.f + 20 * float(i), 200, 18});
        scroll->GetContentView()->ChildPushBack(line);
    }
    scroll->SetContentRectF({0, 0, 220, 250});
    return root;
}

}  // namespace

int main(int argc, char** argv) {
    for (int i = 1; i + 1 < argc; ++i) {
        if (std::string_view(argv[i]) == "--scale") qputenv("QT_SCALE_FACTOR", argv[i + 1]);
        if (std::string_view(argv[i]) == "--png") qputenv("QT_QPA_PLATFORM", "offscreen");
    }
    QApplication application(argc, argv);
    QCommandLineParser arguments;
    arguments.addOptions({{"png", "Save the window as a picture", "file"},
                          {"theme", "dark or light", "theme", "dark"},
                          {"scale", "1 or 2", "scale", "1"}});
    arguments.process(application);
    ui::Theme::Get()->SetBrightness(arguments.value("theme") == "light" ? 0.5f : 0);

    Ptr<ui::UI_Node> const root = MakeControls();
    QWidget* const window = native::GetWidget(*root);
    window->resize(900, 620);
    window->show();
    if (!arguments.isSet("png")) return QApplication::exec();
    QApplication::processEvents();
    return window->grab().save(arguments.value("png")) ? 0 : 1;
}
