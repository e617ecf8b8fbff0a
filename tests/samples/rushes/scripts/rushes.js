// The films lie where the test has put them.
var rushes = {folder: "", films: [], added: 0};
var frontend = getFrontend();
frontend.onItemAddedToBatch = function () { ++rushes.added; };

function add(name) {
    return frontend.addItemToBatch(rushes.folder + "/" + name);
}

function addAll() {
    return rushes.films.filter(add).length;
}
