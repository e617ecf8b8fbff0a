#include "platform/toolkit/qelui/ui/NodeBuilder.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QLayout>
#include <QUiLoader>
#include <exception>
#include <map>
#include <vector>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"

namespace qelui::ui {
namespace {

using native::NodeWidget;
using namespace controls;

template <class T> Ptr<UI_Node> MakeNew() { return new T; }

// The toolkit's own kinds, by their class in the file.
Ptr<UI_Node> MakeNode(std::string const& kind) {
    static std::map<std::string, Ptr<UI_Node> (*)()> const makers = {
        {"QWidget", MakeNew<UI_SubView>},
        {"QLabel", MakeNew<UI_StaticText>},
        {"QPushButton", MakeNew<UI_TextButton>},
        {"QCheckBox", MakeNew<UI_Checkbox>},
        {"QRadioButton", MakeNew<UI_RadioButton>},
        {"QComboBox", MakeNew<UI_Popup>},
        {"QProgressBar", MakeNew<UI_ProgressBar>},
        {"QSlider", MakeNew<UI_Slider>},
        {"QDoubleSpinBox", MakeNew<UI_NumberEdit>},
        {"QLineEdit", MakeNew<UI_TextEdit>},
        {"QListWidget", MakeNew<UI_ListBox>},
        {"QScrollArea", MakeNew<UI_ScrollView>},
        {"UI_PictureButton", MakeNew<UI_PictureButton>},
        {"UI_DisclosureTriangleButton", MakeNew<UI_DisclosureTriangleButton>},
        {"UI_PicturePopup", MakeNew<UI_PicturePopup>},
        {"UI_HotTextNumber", MakeNew<UI_HotTextNumber>},
        {"UI_OutlineBox", MakeNew<UI_OutlineBox>},
    };
    auto const found = makers.find(kind);
    return found == makers.end() ? nullptr : found->second();
}

class Loader : public QUiLoader {
public:
    explicit Loader(NodeFactory const& factory) : mFactory(factory) {}

    QWidget* createWidget(QString const& kind, QWidget* parent, QString const& name) override {
        Ptr<UI_Node> node;
        try {
            if (mFactory) node = mFactory(native::FromQt(kind));
        } catch (...) {
            // Not through Qt's loader: it would leave half a window behind.
            if (!mError) mError = std::current_exception();
        }
        if (!node) node = MakeNode(kind.toStdString());
        QWidget* widget = nullptr;
        if (node) {
            widget = native::GetWidget(*node);
            widget->setParent(parent);
        } else if ((widget = QUiLoader::createWidget(kind, parent, name))) {
            node = new OS_View;
            NodeWidget::Adopt(*node, widget);
        }
        if (widget) widget->setObjectName(name);
        if (node) mNodes.push_back(node);
        return widget;
    }

    Ptr<UI_Node> Load(std::string const& text) {
        QByteArray bytes = QByteArray::fromRawData(text.data(), qsizetype(text.size()));
        QBuffer file(&bytes);
        file.open(QIODevice::ReadOnly);
        QWidget* const root = load(&file);
        if (mError) std::rethrow_exception(mError);
        if (!root) return nullptr;
        // Whoever shows it decides how small it may get. Qt would keep the first answer for ever.
        if (root->layout()) root->layout()->setSizeConstraint(QLayout::SetNoConstraint);

        for (Ptr<UI_Node> const& node : mNodes) {
            if (NodeWidget* const link = NodeWidget::Of(*node)) link->ReadFrameFromLayout();
        }
        for (Ptr<UI_Node> const& node : mNodes) {
            NodeWidget* const link = NodeWidget::Of(*node);
            if (!link || link->As() == root) continue;
            auto* const parent = dynamic_cast<UI_SubView*>(NodeWidget::NodeOf(link->As()->parentWidget()));
            if (parent) parent->ChildPushBack(node);
        }
        for (Ptr<UI_Node> const& node : mNodes) {
            if (NodeWidget* const link = NodeWidget::Of(*node)) link->ReadStateFromLayout();
        }
        return NodeWidget::NodeOf(root);
    }

private:
    NodeFactory const& mFactory;
    std::vector<Ptr<UI_Node>> mNodes;
    std::exception_ptr mError;
};

}  // namespace

Ptr<UI_Node> UI_NodeBuilder::Build(std::string const& layoutText, NodeFactory const& factory) {
    // Layouts use no plugins of Qt's designer. Its loader would load them all, and with them Qt Quick.
    QStringList const paths = QCoreApplication::libraryPaths();
    QCoreApplication::setLibraryPaths({});
    Loader loader(factory);
    QCoreApplication::setLibraryPaths(paths);
    return loader.Load(layoutText);
}

}  // namespace qelui::ui
