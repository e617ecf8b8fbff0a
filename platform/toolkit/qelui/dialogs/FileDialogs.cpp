#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QGridLayout>
#include <QHeaderView>
#include <QIdentityProxyModel>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QStyledItemDelegate>
#include <QTreeView>
#include <algorithm>
#include <memory>
#include <utility>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace qelui::dialogs {
namespace {

using AcceptFunction = std::function<bool(File const&)>;

QStringList Extensions(FileDialogFilterInfo const& filter) {
    return native::ToQt(filter.extensions).split(u';', Qt::SkipEmptyParts);
}

// As Qt reads them: "Films (*.mov *.qt)". It shows what stands before the last bracket.
QStringList NameFilters(std::vector<FileDialogFilterInfo> const& filters) {
    QStringList names;
    for (FileDialogFilterInfo const& filter : filters) {
        QStringList patterns = Extensions(filter);
        for (QString& pattern : patterns) {
            if (pattern != u"*") pattern.prepend(u"*.");
        }
        names << QStringLiteral("%1 (%2)").arg(native::ToQt(filter.description), patterns.join(u' '));
    }
    return names;
}

File ToFile(QString const& path) {
    File file(native::FromQt(path));
    qelcore::filesupport::ResolveIfAliasFileOnly(file);
    return file;
}

// Dims the files that the dialog refuses.
class DimmedFiles : public QIdentityProxyModel {
public:
    DimmedFiles(QObject* parent, AcceptFunction accepts) : QIdentityProxyModel(parent), mAccepts(std::move(accepts)) {}

    Qt::ItemFlags flags(QModelIndex const& index) const override {
        Qt::ItemFlags const usual = QIdentityProxyModel::flags(index);
        auto const* const files = qobject_cast<QFileSystemModel const*>(sourceModel());
        QModelIndex const source = mapToSource(index);
        if (!files || files->isDir(source) || mAccepts(ToFile(files->filePath(source)))) return usual;
        return usual & ~(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    }

private:
    AcceptFunction mAccepts;
};

// Qt writes sizes as the system does; all other numbers of the program have a point, and nothing between thousands.
class SizeColumn : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QString displayText(QVariant const& size, QLocale const& locale) const override {
        QLocale const system = QLocale::system();
        return QStyledItemDelegate::displayText(size, locale)
            .remove(system.groupSeparator())
            .replace(system.decimalPoint(), QStringLiteral("."));
    }
};

// "Film 2.0" is a name without an extension when the filter wants "*.mp4".
QString MissingExtension(QString const& path, FileDialogFilterInfo const& filter) {
    QStringList const extensions = Extensions(filter);
    if (extensions.isEmpty() || extensions.contains(QStringLiteral("*"))) return {};
    bool const hasOne = std::any_of(extensions.begin(), extensions.end(), [&](QString const& extension) {
        return path.endsWith(u'.' + extension, Qt::CaseInsensitive);
    });
    return hasOne ? QString() : u'.' + extensions.front().toLower();
}

// Over the dialog that is open.
void Tell(char const* key, QString const& path) {
    UTF16String const name = native::FromQt(QFileInfo(path).fileName());
    messagebox::Messagebox(nullptr, {.text = qelcore::ZString(key, {name}), .icon = messagebox::kCaution});
}

// The path itself, or the nearest above it: it may be a file, or gone since last time.
QString FindFolder(QString path) {
    while (!QFileInfo(path).isDir() && path != QFileInfo(path).path()) path = QFileInfo(path).path();
    return path;
}

// The disk takes 255 bytes; a number may still be added.
bool CanBeAFile(QString const& path) {
    constexpr qsizetype kLongestName = 249;
    QFileInfo const file(path);
    QString const name = file.fileName();
    bool const hasBreaks = std::any_of(name.begin(), name.end(), [](QChar letter) { return letter < u' '; });
    if (!QFileInfo(file.path()).isDir())
        Tell("$$$/RWT/Dialogs/FolderNotFound=There is no folder \"@0\" here.", file.path());
    else if (hasBreaks)
        Tell("$$$/RWT/Dialogs/NameWithBreaks=A file name cannot have line breaks.", path);
    else if (name.toUtf8().size() > kLongestName)
        Tell("$$$/RWT/Dialogs/NameTooLong=This name is too long for a file.", path);
    else
        return true;
    return false;
}

bool MayReplace(QString const& path) {
    messagebox::Box box;
    box.text = qelcore::ZString("$$$/RWT/Dialogs/FileExists=\"@0\" exists already. Do you want to replace it?",
                                {native::FromQt(QFileInfo(path).fileName())});
    box.ownButtons = {qelcore::ZString("$$$/RWT/Dialogs/Replace=Replace"),
                      qelcore::ZString("$$$/RWT/Dialogs/Cancel=Cancel")};
    box.defaultButton = messagebox::kCancel;
    box.icon = messagebox::kCaution;
    return messagebox::Messagebox(nullptr, box) == messagebox::kOK;
}

}  // namespace

// Qt's dialog, not the desktop's: only this one can dim files and hold own controls.
class OS_FileDialog::Window : public QFileDialog {
public:
    explicit Window(QWidget* parent) : QFileDialog(parent) {
        setOptions(DontConfirmOverwrite | HideNameFilterDetails);
        // Not the dialog's own: the list of files may outlive it.
        static auto& icons = *new QFileIconProvider;
        setIconProvider(&icons);
        resize(760, 500);
        findChild<QWidget*>(QStringLiteral("sidebar"))->setMinimumWidth(130);
        auto* const files = findChild<QTreeView*>(QStringLiteral("treeView"));
        files->setItemDelegateForColumn(1, new SizeColumn(this));
        QHeaderView& header = *files->header();
        header.setSectionResizeMode(QHeaderView::ResizeToContents);
        header.setSectionResizeMode(0, QHeaderView::Stretch);
        PutButtonsBelow();
    }
    ~Window() override {
        if (mAccessoryView) native::GetWidget(*mAccessoryView)->setParent(nullptr);
        // The list of files waits for its thread, which may ask a drive that does not answer. Then it stays behind, but
        // no longer than that: it follows all changes in the folders that it has shown.
        constexpr int kMoment = 250;  // milliseconds
        auto const left = std::make_shared<QFileSystemModel*>();
        auto const wait = [left] {
            qelcore::threads::AskAllDrives();
            qelcore::threads::AsyncCallFromMainThread([left] { delete *left; });
        };
        if (utility::WaitForWork(wait, kMoment)) return;
        *left = findChild<QFileSystemModel*>();
        (*left)->setParent(nullptr);
    }

    using QFileDialog::done;

    // Asked about each file when the user presses the button.
    std::function<bool(QString const& path)> takes;

    void StartAt(UTF16String const& path) {
        QString start = path.empty() ? QStringLiteral("~") : native::ToQt(path);
        if (start == u"~" || start.startsWith(u"~/")) start.replace(0, 1, QDir::homePath());
        // The dialog, and the program with it, would wait for a drive that does not answer. A slow one has its time, or
        // the file would go elsewhere.
        constexpr int kPatience = 3000;  // milliseconds
        auto const folder = std::make_shared<QString>();
        if (!utility::WaitForWork([start, folder] { *folder = FindFolder(start); }, kPatience))
            *folder = QDir::homePath();
        setDirectory(*folder);
        if (acceptMode() == AcceptSave && *folder != start) selectFile(QFileInfo(start).fileName());
    }

    void Dim(AcceptFunction const& accepts) { setProxyModel(new DimmedFiles(this, accepts)); }

    // Qt loses some of the names that are typed, and of a path it also takes the folders whose names stood there on the
    // way to the whole one. Once the list has its model.
    void FollowTypedNames() {
        auto* const name = findChild<QLineEdit*>(QStringLiteral("fileNameEdit"));
        connect(name, &QLineEdit::textChanged, this, [this, name](QString const& text) {
            if (!name->hasFocus()) return;
            SelectNames(text);
            mNameIsTyped = true;
        });
        connect(Selection(), &QItemSelectionModel::selectionChanged, this, [this, name] {
            if (!name->hasFocus()) mNameIsTyped = false;
        });
    }

    // What is refused now is no longer selected.
    void UpdateDimmed() {
        for (QAbstractItemView* const view : findChildren<QAbstractItemView*>()) view->viewport()->update();
        // Ranges still tell of rows that can no longer be selected.
        QItemSelection refused;
        for (QItemSelectionRange const& range : Selection()->selection()) {
            for (int row = range.top(); row <= range.bottom(); ++row) {
                QModelIndex const index = range.model()->index(row, 0, range.parent());
                if (!(index.flags() & Qt::ItemIsEnabled)) refused.select(index, index);
            }
        }
        Selection()->select(refused, QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
    }

    void TellSelection(std::function<void(std::vector<File> const&)> const& changed) {
        connect(Selection(), &QItemSelectionModel::selectionChanged, this, [this, changed] {
            std::vector<File> files;
            for (QModelIndex const& row : Selection()->selectedRows()) {
                QString const path = row.data(QFileSystemModel::FilePathRole).toString();
                if (!QFileInfo(path).isDir()) files.push_back(ToFile(path));
            }
            qelcore::debug::RunGuarded("file dialog", [&] { changed(files); });
        });
    }

    void CompleteName(QString const& missing) {
        auto* const name = findChild<QLineEdit*>(QStringLiteral("fileNameEdit"));
        name->setText(name->text() + missing);
    }
    size_t SelectedFilter() const {
        return size_t(findChild<QComboBox*>(QStringLiteral("fileTypeCombo"))->currentIndex());
    }
    void HideFilters() {
        for (char const* name : {"fileTypeLabel", "fileTypeCombo"}) {
            if (auto* const control = findChild<QWidget*>(QLatin1String(name))) control->hide();
        }
    }

    // In the place of the popup with filters.
    void AddAccessoryView(Ptr<ui::UI_SubView> const& view) {
        HideFilters();
        mAccessoryView = view;
        QWidget* const widget = native::GetWidget(*view);
        auto& grid = *static_cast<QGridLayout*>(layout());
        if (auto* const inner = qobject_cast<QGridLayout*>(widget->layout())) {
            // Its labels stand under the dialog's own.
            inner->setColumnMinimumWidth(0, findChild<QLabel*>(QStringLiteral("fileNameLabel"))->sizeHint().width());
            inner->setHorizontalSpacing(grid.horizontalSpacing());
        } else {
            widget->setMinimumSize(widget->size());
        }
        grid.addWidget(widget, kFilterRow, 0, 1, kColumns);
        widget->show();
        resize(width(), height() + widget->height());
    }

    std::vector<File> GetChosen() const {
        std::vector<File> files;
        // A link that is replaced leaves the file behind it alone.
        bool const saves = acceptMode() == AcceptSave;
        for (QString const& path : ChosenPaths()) files.push_back(saves ? File(native::FromQt(path)) : ToFile(path));
        return files;
    }

protected:
    void accept() override {
        for (QString const& path : ChosenPaths()) {
            if (takes && !QFileInfo(path).isDir() && !takes(path)) return;
        }
        QFileDialog::accept();
    }

private:
    static constexpr int kNameRow = 2, kFilterRow = 3, kButtonRow = 4, kColumns = 3;

    // In one row at the end, as in all dialogs. Qt puts them beside the name.
    void PutButtonsBelow() {
        auto* const grid = static_cast<QGridLayout*>(layout());
        auto const move = [&](char const* name, int row, int column) {
            auto* const widget = findChild<QWidget*>(QLatin1String(name));
            grid->removeWidget(widget);
            grid->addWidget(widget, row, column, 1, kColumns - column);
        };
        grid->setColumnStretch(1, 1);
        findChild<QDialogButtonBox*>()->setOrientation(Qt::Horizontal);
        move("buttonBox", kButtonRow, 0);
        move("fileNameEdit", kNameRow, 1);
        move("fileTypeCombo", kFilterRow, 1);
    }

    QListView& List() const { return *findChild<QListView*>(QStringLiteral("listView")); }
    QItemSelectionModel* Selection() const { return List().selectionModel(); }

    // One name, or several in quotes.
    void SelectNames(QString const& text) {
        QStringList names{text};
        if (QStringList const parts = text.split(u'"'); parts.size() > 1) {
            names.clear();
            for (qsizetype i = 1; i < parts.size(); i += 2) names << parts[i];
        }
        QModelIndex const folder = List().rootIndex();
        QItemSelection typed;
        for (int row = 0; row < folder.model()->rowCount(folder); ++row) {
            QModelIndex const index = folder.model()->index(row, 0, folder);
            if (names.contains(index.data(QFileSystemModel::FileNameRole).toString())) typed.select(index, index);
        }
        Selection()->select(typed, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    }

    // The list cannot select what it does not show, or refuses. What the user has typed holds all the same.
    QStringList ChosenPaths() const {
        if (!mNameIsTyped) return selectedFiles();
        QSignalBlocker const quiet(Selection());
        QItemSelection const selected = Selection()->selection();
        Selection()->clearSelection();
        QStringList const typed = selectedFiles();
        Selection()->select(selected, QItemSelectionModel::Select);
        return typed;
    }

    bool mNameIsTyped = false;
    Ptr<ui::UI_SubView> mAccessoryView;
};

// ---- OS_FileDialog

int OS_FileDialog::RunModal() {
    return qelcore::threads::SyncCallFromMainThread([this] { return Run(); });
}

int OS_FileDialog::Run() {
    ui::UI_NodeManager::Get();
    mChosen.clear();
    Window window(native::WindowFor(mOwner));
    if (!mTitle.empty()) window.setWindowTitle(native::ToQt(mTitle));
    Prepare(window);
    window.FollowTypedNames();
    window.StartAt(mStart);

    ModalRun run{nullptr, native::FromQt(window.windowTitle()), {}, nullptr, nullptr, {}, {}};
    run.folder = Dir(native::FromQt(window.directory().path()));
    for (QString const& filter : window.nameFilters()) run.texts.push_back(native::FromQt(filter));
    bool byUser = true;
    mWindow = &window;
    int const result = native::RunModal(
        window, run, [&] { return window.exec(); },
        [&](int answer) {
            byUser = false;
            window.done(answer);
        });
    mWindow = nullptr;
    if (result != 1) return result;
    if (byUser)
        mChosen = window.GetChosen();
    else if (window.fileMode() == QFileDialog::Directory)
        mChosen = {File(run.folder.FullPath())};
    else
        mChosen = run.files;
    return result;
}

// ---- OS_FileOpenDialog

OS_FileOpenDialog::OS_FileOpenDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo> filters,
                                     unsigned selectedFilter, bool severalFiles)
    : OS_FileDialog(owner),
      mFilters(std::move(filters)),
      mSelectedFilter(selectedFilter),
      mSeveralFiles(severalFiles) {}

void OS_FileOpenDialog::UpdateAcceptance() {
    if (GetWindow()) GetWindow()->UpdateDimmed();
}

void OS_FileOpenDialog::Prepare(Window& window) {
    window.setFileMode(mSeveralFiles ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
    auto const accepts = [this](File const& file) {
        bool accepted = true;
        if (mAccept) qelcore::debug::RunGuarded("file dialog", [&] { accepted = mAccept(file); });
        return accepted;
    };
    window.takes = [accepts](QString const& path) {
        if (!QFileInfo::exists(path)) {
            Tell("$$$/RWT/Dialogs/FileNotFound=\"@0\" does not exist.", path);
            return false;
        }
        bool const accepted = accepts(ToFile(path));
        if (!accepted) Tell("$$$/RWT/Dialogs/FileRefused=\"@0\" cannot be opened here.", path);
        return accepted;
    };
    if (mAccept) window.Dim(accepts);
    if (mAccessoryView) {
        window.AddAccessoryView(mAccessoryView);
    } else if (!mFilters.empty()) {
        QStringList const names = NameFilters(mFilters);
        window.setNameFilters(names);
        window.selectNameFilter(names.value(int(mSelectedFilter), names.front()));
    }
    if (mSelectionChanged) window.TellSelection(mSelectionChanged);
}

// ---- OS_FileSaveDialog

OS_FileSaveDialog::OS_FileSaveDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo> filters)
    : OS_FileDialog(owner), mFilters(std::move(filters)) {}

void OS_FileSaveDialog::Prepare(Window& window) {
    window.setAcceptMode(QFileDialog::AcceptSave);
    window.setFileMode(QFileDialog::AnyFile);
    if (!mFilters.empty()) window.setNameFilters(NameFilters(mFilters));
    window.takes = [this, &window](QString const& path) {
        size_t const filter = window.SelectedFilter();
        QString const missing = filter < mFilters.size() ? MissingExtension(path, mFilters[filter]) : QString();
        window.CompleteName(missing);
        QString const file = path + missing;
        return CanBeAFile(file) && (!QFileInfo::exists(file) || MayReplace(file));
    };
}

// ---- OS_FolderChooserDialog

void OS_FolderChooserDialog::Prepare(Window& window) {
    window.setFileMode(QFileDialog::Directory);
    window.setOption(QFileDialog::ShowDirsOnly);
    window.setLabelText(QFileDialog::FileName, native::ToQt(qelcore::ZString("$$$/RWT/Dialogs/Folder=Folder:")));
    window.HideFilters();
}

Dir OS_FolderChooserDialog::GetFolder() const { return GetChosen().empty() ? Dir() : Dir(GetChosen()[0].FullPath()); }

}  // namespace qelui::dialogs
