#pragma once

#include <QObject>

// The least that a script can call.
class Invokable : public QObject {
    Q_OBJECT
public:
    Q_INVOKABLE bool add(QString const& path) { return path.size() > 3; }
};
